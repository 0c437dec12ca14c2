// A port on which only this machine can connect, taken before anybody is there to serve it.
import type { Server } from 'node:http';
import { type AddressInfo, createServer, type Socket } from 'node:net';

export interface HeldPort {
  readonly number: number;
  /** Answers all who connected so far and all who will. */
  serve(server: Server): void;
}

export async function holdPort(): Promise<HeldPort> {
  const port = createServer({ pauseOnConnect: true });
  const waiting: Socket[] = [];
  port.on('connection', socket => waiting.push(socket));
  await new Promise<void>((listening, failed) => {
    port.once('error', failed);
    port.listen(0, '127.0.0.1', listening);
  });
  return {
    number: (port.address() as AddressInfo).port,
    serve(server) {
      server.listen(port);
      for (const socket of waiting.splice(0)) {
        server.emit('connection', socket);
        socket.resume();
      }
    },
  };
}
