"""Mail and web servers on free ports of the loopback, until standard input ends:  local_servers.py FOLDER

In FOLDER it makes `cert.pem` for 127.0.0.1 and, once all is ready, `ports`: mail with STARTTLS, mail without, HTTPS
and HTTP. Each mail goes into `mail` as Python's parser reads it; logins and requests are listed in `log`.
A login waits while there is a file `hold`.

The web servers deliver FOLDER/www. A file NAME.odd beside NAME says what happens instead: "break" or "stall" after
half of it, or a status with an address, as in "302 https://...".
"""

import asyncio
import email
import email.policy
import http.server
import logging
import pathlib
import ssl
import subprocess
import sys
import threading
import time
import warnings

from aiosmtpd.smtp import SMTP, AuthResult

folder = pathlib.Path(sys.argv[1])


def append(name, text):
    with open(folder / name, "a", encoding="utf-8", newline="") as file:
        file.write(text)


def authenticate(server, session, envelope, mechanism, login):
    append("log", "login\n")
    while (folder / "hold").exists():
        time.sleep(0.005)
    return AuthResult(success=(login.login, login.password) == (b"navigator", b"s3cret word"), handled=False)


class Mailbox:
    async def handle_RCPT(self, server, session, envelope, address, options):
        if address.startswith("nobody@"):
            return "550 No such user"
        envelope.rcpt_tos.append(address)
        return "250 OK"

    async def handle_DATA(self, server, session, envelope):
        mail = email.message_from_bytes(envelope.content, policy=email.policy.strict)
        if not (mail["Date"].datetime and mail["Message-ID"] and envelope.content.isascii()):
            return "554 Badly formed"
        text = f"from {envelope.mail_from} to {' '.join(envelope.rcpt_tos)}\n"
        text += "".join(f"{name}: {mail[name]}\n" for name in ("Subject", "From", "To", "Cc", "Bcc") if name in mail)
        text += mail.get_content_type() + "\n"
        text += "".join(f"{part.get_content_type()}\n{part.get_content()}\n" for part in mail.iter_parts())
        append("mail", text)
        return "250 OK"


class Site(http.server.BaseHTTPRequestHandler):
    def do_GET(self):
        append("log", f"{self.command} {self.path}\n")
        path = folder / "www" / (self.path.lstrip("/") or "index")
        odd = pathlib.Path(f"{path}.odd")
        how = odd.read_text().split() if odd.exists() else ["200" if path.exists() else "404"]
        content = path.read_bytes() if path.exists() else b""
        self.send_response(int(how[0]) if how[0].isdigit() else 200)
        self.send_header("Content-Length", len(content))
        if len(how) > 1:
            self.send_header("Location", how[1])
        self.end_headers()
        if self.command == "GET":
            self.wfile.write(content if how[0].isdigit() else content[: len(content) // 2])
        if how[0] == "stall":
            self.rfile.read()

    do_HEAD = do_GET

    def log_message(self, *arguments):
        pass


def serve_web(tls):
    server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Site)
    server.handle_error = lambda *arguments: None
    if tls:
        server.socket = tls.wrap_socket(server.socket, server_side=True, do_handshake_on_connect=False)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    return server.server_port


async def serve_mail(tls):
    def session():
        return SMTP(Mailbox(), hostname="ship", tls_context=tls, authenticator=authenticate, auth_required=True,
                    auth_require_tls=tls is not None)

    server = await asyncio.get_running_loop().create_server(session, "127.0.0.1", 0)
    return server.sockets[0].getsockname()[1]


async def main():
    subprocess.run("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 30 -subj /CN=ship"
                   " -addext subjectAltName=IP:127.0.0.1 -keyout key.pem -out cert.pem".split(),
                   cwd=folder, check=True, capture_output=True)
    tls = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    tls.load_cert_chain(folder / "cert.pem", folder / "key.pem")
    ports = [await serve_mail(tls), await serve_mail(None), serve_web(tls), serve_web(None)]
    append("log", "")
    append("mail", "")
    append("ports.new", " ".join(map(str, ports)))
    (folder / "ports.new").rename(folder / "ports")
    await asyncio.to_thread(sys.stdin.read)


logging.disable()
warnings.simplefilter("ignore")
asyncio.run(main())
