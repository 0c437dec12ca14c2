// Asks the program that owns the clipboard of an X display for its content, in a form that browsers don't hand to pages.
import { readFile } from 'node:fs/promises';
import { connect, type Socket } from 'node:net';
import { homedir, hostname } from 'node:os';
import { join } from 'node:path';
import { xauthCookie } from './authority.ts';
import { XConnection } from './connection.ts';

/** A program that doesn't answer holds up a paste no longer. */
const answerWithinMs = 1500;
const mostBytes = 4 * 1024 * 1024;

export interface SelectionProbe {
  /** What the clipboard holds as this type, of long content the beginning; nothing where it has no such form. */
  read(type: string): Promise<Uint8Array | null>;
}

export interface XDisplay {
  readonly socketPath: string;
  readonly cookie: Uint8Array | null;
}

/** Nothing where browsers use the clipboard by other means than the selections of X. */
export async function displayOfBrowsers(
  env: NodeJS.ProcessEnv = process.env,
  platform: NodeJS.Platform = process.platform,
): Promise<XDisplay | null> {
  if (platform !== 'linux' || env.WAYLAND_DISPLAY) return null;
  const number = /^(?:unix)?:(\d+)(?:\.\d+)?$/.exec(env.DISPLAY ?? '')?.[1];
  if (number === undefined) return null;
  const authority = env.XAUTHORITY || join(env.HOME ?? homedir(), '.Xauthority');
  const cookie = await readFile(authority).then(
    file => xauthCookie(file, number, hostname()),
    () => null,
  );
  return { socketPath: `/tmp/.X11-unix/X${number}`, cookie };
}

/** Nothing as above. */
export async function x11SelectionProbe(
  ...session: Parameters<typeof displayOfBrowsers>
): Promise<SelectionProbe | null> {
  const display = await displayOfBrowsers(...session);
  return display && selectionProbe(display.socketPath, display.cookie);
}

export const selectionProbe = (socketPath: string, cookie: Uint8Array | null): SelectionProbe => ({
  async read(type) {
    const socket = connect(socketPath);
    const tooLate = setTimeout(() => socket.destroy(), answerWithinMs);
    try {
      return await readSelection(socket, cookie, type);
    } catch {
      return null;
    } finally {
      clearTimeout(tooLate);
      socket.destroy();
    }
  },
});

async function readSelection(
  socket: Socket,
  cookie: Uint8Array | null,
  type: string,
): Promise<Uint8Array | null> {
  const display = new XConnection(socket);
  if (!(await display.begin(cookie))) return null;
  return (await display.clipboardAs(await display.atom(type), mostBytes))?.bytes ?? null;
}
