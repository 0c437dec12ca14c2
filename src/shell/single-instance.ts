// One application for each data folder: the first start listens on a socket that only this person can reach,
// and each later one hands over what it was asked and ends.
import { createHash } from 'node:crypto';
import { lstatSync, mkdirSync, rmSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import type { Launch, Subscribe } from './shell.ts';
import { Signal } from './signal.ts';

/** An application that ends may take a while until it is gone. */
const answerWithinMs = 15_000;

export interface Instance {
  /** Launches that came before anybody subscribed are handed to the first who does. */
  readonly anotherLaunch: Subscribe<Launch>;
  /** The application is ending: whoever starts it now waits until `release`, and then goes on alone. */
  leave(): void;
  release(): void;
}

/** Claims the data folder; nothing when a running application took the launch over. */
export async function claimInstance(dataFolder: string, launch: Launch): Promise<Instance | undefined> {
  const place = socketOf(dataFolder);
  for (let attempt = 0; attempt < 5; attempt++) {
    const server = await listenOn(place);
    if (server) return instanceOf(server);
    if (await handOver(place, launch)) return undefined;
    // Left by an application that was killed.
    if (process.platform !== 'win32') rmSync(place, { force: true });
  }
  throw new Error(`Neither claimed nor handed over: ${place}`);
}

/** A socket's path must be short, so the folder's own path can't be part of it. */
function socketOf(dataFolder: string): string {
  const name = createHash('sha256').update(dataFolder).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\kestro-${name}`;
  const { XDG_RUNTIME_DIR: runtime } = process.env;
  if (runtime && isOwn(runtime)) return join(runtime, `kestro-${name}.sock`);
  const folder = join(tmpdir(), `kestro-${userInfo().uid}`);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  if (!isOwn(folder)) throw new Error(`${folder} must belong to you alone; remove it and start again.`);
  return join(folder, `kestro-${name}.sock`);
}

/** Nobody else can reach what lies in it. */
function isOwn(folder: string): boolean {
  const found = lstatSync(folder, { throwIfNoEntry: false });
  return found?.isDirectory() === true && found.uid === userInfo().uid && (found.mode & 0o077) === 0;
}

function listenOn(place: string): Promise<Server | undefined> {
  return new Promise((listening, failed) => {
    const server = createServer({ allowHalfOpen: true });
    server.once('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? listening(undefined) : failed(error),
    );
    server.listen(place, () => listening(server));
  });
}

function instanceOf(server: Server): Instance {
  const launches = new Signal<Launch>();
  const early: Launch[] = [];
  const waiting = new Set<Socket>();
  let wanted = false;
  let leaving = false;
  server.on('connection', socket => {
    const pieces: Buffer[] = [];
    socket.on('error', () => socket.destroy());
    socket.on('data', piece => pieces.push(piece));
    socket.on('end', () => {
      if (leaving) {
        waiting.add(socket);
        return;
      }
      const launch = launchFrom(Buffer.concat(pieces).toString());
      if (!launch) {
        socket.destroy();
        return;
      }
      socket.end('taken');
      if (wanted) launches.emit(launch);
      else early.push(launch);
    });
  });
  return {
    anotherLaunch: handler => {
      const stop = launches.subscribe(handler);
      wanted = true;
      for (const launch of early.splice(0)) handler(launch);
      return stop;
    },
    leave: () => {
      leaving = true;
    },
    release: () => {
      server.close();
      for (const socket of waiting) socket.destroy();
    },
  };
}

/** Nothing for a start that gave up in the middle. */
function launchFrom(text: string): Launch | undefined {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function handOver(place: string, launch: Launch): Promise<boolean> {
  return new Promise((settled, failed) => {
    const socket = connect(place);
    socket.setTimeout(answerWithinMs, () => {
      failed(new Error('Kestro is running already, but does not answer.'));
      socket.destroy();
    });
    socket.on('error', () => settled(false));
    socket.on('close', () => settled(false));
    socket.on('data', () => {
      settled(true);
      socket.destroy();
    });
    socket.end(JSON.stringify(launch));
  });
}
