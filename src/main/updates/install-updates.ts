// Keeps an installed application up to date: looks for newer versions now and then, and begins with them after it ends.
import { spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import type { Senders } from '#main/windows/send.ts';
import { updateChannels } from '#shared/channels/updates.ts';
import type { Application, Messages } from '#shell/shell.ts';
import { dropOthers, installationOf } from './installation.ts';
import { type UpdateFeed, Updates } from './updates.ts';

const firstCheckMs = 30_000;
const betweenChecksMs = 4 * 60 * 60 * 1000;

export interface UpdatesHost {
  readonly application: Application;
  readonly messages: Pick<Messages, 'listen'>;
  readonly senders: Pick<Senders, 'send'>;
  /** The folder of the running code. */
  readonly built: string;
  readonly dataFolder: string;
}

/** Answers the check that Help ▸ Check for Updates… asks for. */
export function installUpdates(host: UpdatesHost): () => Promise<void> {
  const { application, messages, senders, built, dataFolder } = host;
  const installation = installationOf(built);
  const { platform, arch } = process;
  const copy = { platform, arch, installation, feed: feedOf(built) };
  const updates = new Updates(copy, dataFolder, state => senders.send(updateChannels.updateState, state));
  if (updates.blocker === null && installation) {
    setTimeout(() => {
      // Half a minute of work is proof enough that this version starts.
      dropOthers(installation).catch(error => console.warn('[updates] Earlier versions stay:', error));
      void updates.check();
    }, firstCheckMs).unref();
    setInterval(() => void updates.check(), betweenChecksMs).unref();
    let startsAgain = false;
    messages.listen(updateChannels.restartForUpdate, () => {
      startsAgain = true;
      void application.quit().finally(() => {
        startsAgain = false;
      });
    });
    application.beforeExit(async () => {
      if ((await updates.putInPlace()) && startsAgain) startAgain(installation.folder);
    });
  }
  return () => updates.check(true);
}

/** The new process waits until this one has left the data folder. */
function startAgain(folder: string): void {
  const isWindows = process.platform === 'win32';
  const starter = join(folder, isWindows ? 'kestro.cmd' : 'kestro');
  // A shell would take a folder such as "Jane Doe" for a program and what it is given.
  spawn(isWindows ? `"${starter}"` : starter, [], {
    detached: true,
    stdio: 'ignore',
    shell: isWindows,
  }).unref();
}

const feed = v.object({ list: v.string(), key: v.string() });

/** Written into the application when it was packed; most builds have none. */
function feedOf(built: string): UpdateFeed | undefined {
  try {
    return v.parse(feed, JSON.parse(readFileSync(join(built, 'updates.json'), 'utf8')));
  } catch {
    return undefined;
  }
}
