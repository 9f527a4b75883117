"""The local server, behind a line that refuses some requests during the first logins."""
import contextlib
import http.client
import http.server
import os
import pathlib
import re
import subprocess
import threading

MAINTENANCE = b'{"status_code": 506}'


class FaultyLine(http.server.BaseHTTPRequestHandler):
    protocol_version = "HTTP/1.1"

    def log_message(self, *_):
        pass

    def pass_on(self):
        body = self.rfile.read(int(self.headers.get("Content-Length", 0)))
        is_login = "/krb/login" in self.path
        self.server.logins += is_login
        if is_login and self.server.logins == 2:
            self.server.before_second_login()
        if self.server.logins <= self.server.bad_logins and re.search(self.server.refused, self.path):
            self.server.refusals += 1
            return self.reply(200, [], MAINTENANCE) if is_login else self.reply(404, [], b"")
        connection = http.client.HTTPConnection("127.0.0.1", self.server.port)
        connection.request(self.command, self.path, body, dict(self.headers))
        answer = connection.getresponse()
        self.reply(answer.status, answer.getheaders(), answer.read())
        connection.close()

    do_GET = do_POST = do_HEAD = pass_on

    def reply(self, status, headers, body):
        self.send_response_only(status)
        for name, value in headers:
            if name.lower() not in ("content-length", "connection"):
                self.send_header(name, value)
        self.send_header("Content-Length", str(len(body)))
        self.end_headers()
        self.wfile.write(body)


@contextlib.contextmanager
def faulty_server(folder, refused, bad_logins, before_second_login=lambda: None):
    """Yields the line. `refused` is a pattern for paths; it counts until the game has logged in `bad_logins` times."""
    build = pathlib.Path(os.environ["CITYGAME_BUILD"])
    with subprocess.Popen([build / "tools/gameserver/gameserver", "--port", "0", "--data", folder / "server", "--files",
                           build / "data", "--driven-clock"], stdout=subprocess.PIPE, text=True) as server:
        line = http.server.ThreadingHTTPServer(("127.0.0.1", 0), FaultyLine)
        line.port = int(server.stdout.readline().split()[-1])
        line.refused, line.bad_logins, line.logins, line.refusals = refused, bad_logins, 0, 0
        line.before_second_login = before_second_login
        line.address = f"http://127.0.0.1:{line.server_port}"
        threading.Thread(target=line.serve_forever, daemon=True).start()
        try:
            yield line
        finally:
            line.shutdown()
            server.terminate()
