// Writes what a scheme answers onto the connection that asked for it.
import type { ServerResponse } from 'node:http';
import type { SchemeAnswer } from '#shell/shell.ts';

const pieceLength = 512 * 1024;

export async function writeAnswer(answer: SchemeAnswer, response: ServerResponse): Promise<void> {
  const { status, headers, body } = answer;
  response.writeHead(status, { 'X-Content-Type-Options': 'nosniff', ...headers });
  if (body instanceof ReadableStream) await writePieces(body, response);
  else response.end(body);
}

/** One piece of memory goes back and forth between who reads and the connection. */
async function writePieces(body: ReadableStream<Uint8Array>, response: ServerResponse): Promise<void> {
  const reader = body.getReader({ mode: 'byob' });
  let memory = new ArrayBuffer(pieceLength);
  while (!response.destroyed) {
    const { done, value } = await reader.read(new Uint8Array(memory));
    if (done) return void response.end();
    await written(value, response);
    memory = value.buffer;
  }
  // A page that no longer wants the rest hangs up.
  await reader.cancel();
}

/** Settles when the connection needs the bytes no longer. */
function written(bytes: Uint8Array, response: ServerResponse): Promise<void> {
  return new Promise(done => {
    response.once('close', done);
    response.write(bytes, () => {
      response.off('close', done);
      done();
    });
  });
}
