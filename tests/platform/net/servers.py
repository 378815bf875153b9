"""Small servers for the tests, on a free port of 127.0.0.1: servers.py KIND FOLDER [certificate key issuers].

Prints its port, writes what it saw into FOLDER/log, and ends with its standard input.
"""
import logging, os, ssl, sys, threading, time

logging.disable()

kind, folder, tls = sys.argv[1], sys.argv[2], sys.argv[3:]


def log(*words):
    with open(os.path.join(folder, "log"), "a") as file:
        print(*words, file=file)


def ready(port):
    print(port, flush=True)
    sys.stdin.read()
    os._exit(0)


def context():
    made = ssl.create_default_context(ssl.Purpose.CLIENT_AUTH, cafile=tls[2])
    made.load_cert_chain(tls[0], tls[1])
    return made


def http():
    """With "http-strict" and a certificate, only for clients that show one too."""
    from http.server import BaseHTTPRequestHandler, ThreadingHTTPServer

    class Handler(BaseHTTPRequestHandler):
        protocol_version = "HTTP/1.1"

        def answer(self, body=b""):
            owner = self.connection.getpeercert() if tls else None
            if owner:
                log("client", dict(part[0] for part in owner["subject"])["commonName"])
            if self.path == "/slow":
                time.sleep(30)
            if self.path == "/moved":
                self.send_response(302)
                self.send_header("Location", "/echo")
            else:
                self.send_response(404 if self.path == "/missing" else 200)
            if "SOAPAction" in self.headers:
                log("soap", self.headers["Content-Type"], repr(self.headers["SOAPAction"]))
            body = b"x" * 1000000 if self.path == "/big" else self.command.encode() + b" " + body
            if os.path.isfile(folder + self.path):
                with open(folder + self.path, "rb") as file:
                    body = file.read()
            self.send_header("Content-Length", str(len(body)))
            self.end_headers()
            self.wfile.write(body)

        def do_GET(self):
            self.answer()

        def do_POST(self):
            self.answer(self.rfile.read(int(self.headers["Content-Length"])))

        def log_message(self, *arguments):
            pass

    server = ThreadingHTTPServer(("127.0.0.1", 0), Handler)
    if tls:
        checked = context()
        checked.verify_mode = ssl.CERT_REQUIRED if kind == "http-strict" else ssl.CERT_OPTIONAL
        server.socket = checked.wrap_socket(server.socket, server_side=True)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    ready(server.server_port)


def smtp():
    """With "smtps", TLS from the first byte; with "smtp" and a certificate, STARTTLS."""
    import asyncio
    from aiosmtpd.smtp import SMTP, AuthResult

    class Handler:
        async def handle_RCPT(self, server, session, envelope, address, options):
            if address.startswith("nobody"):
                return "550 5.1.1 Caixa postal inexistente: " + address
            envelope.rcpt_tos.append(address)
            return "250 OK"

        async def handle_DATA(self, server, session, envelope):
            log("to", *envelope.rcpt_tos, "tls" if session.ssl or kind == "smtps" else "clear")
            with open(os.path.join(folder, "mail"), "wb") as file:
                file.write(envelope.content)
            return "250 OK"

    def login(server, session, envelope, mechanism, data):
        log("login", data.login.decode(), "tls" if session.ssl or kind == "smtps" else "clear")
        return AuthResult(success=data.password == b"senha", handled=False)

    def protocol():
        starttls = context() if tls and kind == "smtp" else None
        return SMTP(Handler(), authenticator=login, auth_require_tls=False, tls_context=starttls, hostname="teste")

    async def serve():
        made = await asyncio.get_running_loop().create_server(
            protocol, "127.0.0.1", 0, ssl=context() if kind == "smtps" else None)
        threading.Thread(target=ready, args=(made.sockets[0].getsockname()[1],), daemon=True).start()
        await made.serve_forever()

    asyncio.run(serve())


def ftp():
    """With "ftp-slow" it ends the TLS handshake of an upload late; with "ftp-lossy" it keeps only part of it."""
    from pyftpdlib.authorizers import DummyAuthorizer
    from pyftpdlib.handlers import FTPHandler, TLS_DTPHandler, TLS_FTPHandler
    from pyftpdlib.servers import FTPServer

    class PatientData(TLS_DTPHandler):
        """Lets a client begin TLS before it names the file, where the library hangs up."""

        def readable(self):
            return self._ssl_accepting or super().readable()

        def _do_ssl_handshake(self):
            if kind == "ftp-slow" and self.socket.get_cipher_name():
                if not self.receive:
                    return
                time.sleep(0.2)
            super()._do_ssl_handshake()

    def lose_end(handler, path):
        if kind == "ftp-lossy":
            os.truncate(path, 1000)

    users = DummyAuthorizer()
    users.add_user("maria", "senha", os.path.join(folder, "ftp"), perm="elradfmw")
    handler = TLS_FTPHandler if tls else FTPHandler
    if tls:
        with open(os.path.join(folder, "both.pem"), "w") as both:
            both.write(open(tls[0]).read() + open(tls[1]).read())
        handler.certfile = both.name
        handler.dtp_handler = PatientData
        handler.tls_control_required = handler.tls_data_required = True
    handler.authorizer = users
    handler.on_file_received = lose_end
    handler.auth_failed_timeout = 0
    server = FTPServer(("127.0.0.1", 0), handler)
    threading.Thread(target=ready, args=(server.address[1],), daemon=True).start()
    server.serve_forever()


{"http": http, "smtp": smtp, "smtps": smtp, "ftp": ftp}[kind.split("-")[0]]()
