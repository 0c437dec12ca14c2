// When the installed application looks for a newer version of itself, and what the person hears of it.
import { accessSync, constants } from 'node:fs';
import { dirname, join } from 'node:path';
import type { UpdateState } from '#shared/channels/updates.ts';
import { fetchRelease, unpackRelease } from './fetch-release.ts';
import { type Installation, startNext } from './installation.ts';
import { newestRelease } from './releases.ts';

/** Where releases are listed, and the key that signs them. */
export interface UpdateFeed {
  readonly list: string;
  readonly key: string;
}

export interface RunningCopy {
  readonly platform: NodeJS.Platform;
  readonly arch: string;
  /** Nothing for a copy that runs from its sources. */
  readonly installation: Installation | undefined;
  readonly feed: UpdateFeed | undefined;
}

/** Why this copy can't update itself, for the person; nothing when it can. */
export function updateBlocker({ platform, installation, feed }: Omit<RunningCopy, 'arch'>): string | null {
  if (!installation || (platform !== 'darwin' && platform !== 'win32'))
    return 'Updates apply to the installed app only.';
  if (!feed) return "This build doesn't update itself.";
  if (platform !== 'darwin') return null;
  if (installation.folder.includes('/AppTranslocation/'))
    return 'Move kestro to the Applications folder, then check again.';
  return isWritable(installation.folder) && isWritable(dirname(installation.folder))
    ? null
    : "kestro's folder is not writable by this account, so it cannot update itself.";
}

function isWritable(folder: string): boolean {
  try {
    accessSync(folder, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

export class Updates {
  readonly #copy: RunningCopy;
  readonly #downloads: string;
  readonly #publish: (state: UpdateState) => void;
  /** The version that waits for the application to end. */
  #staged: string | undefined;
  #progress: UpdateState | undefined;
  /** Somebody asked for the check that runs, and sees how it goes. */
  #isWatched = false;

  constructor(copy: RunningCopy, dataFolder: string, publish: (state: UpdateState) => void) {
    this.#copy = copy;
    this.#downloads = join(dataFolder, 'updates');
    this.#publish = publish;
  }

  get blocker(): string | null {
    return updateBlocker(this.#copy);
  }

  /** Never fails. Only what `fromMenu` asked for is seen before a newer version is ready. */
  async check(fromMenu = false): Promise<void> {
    const { blocker } = this;
    if (blocker !== null) {
      if (fromMenu) this.#publish({ status: 'error', message: blocker });
      return;
    }
    const current = this.#copy.installation!.version;
    if (this.#staged !== undefined) {
      if (fromMenu) this.#publish({ status: 'ready', version: this.#staged, current });
      return;
    }
    this.#isWatched ||= fromMenu;
    if (this.#progress) {
      if (fromMenu) this.#publish(this.#progress);
      return;
    }
    this.#tell({ status: 'checking' });
    try {
      this.#staged = await this.#stage();
      if (this.#staged !== undefined) this.#publish({ status: 'ready', version: this.#staged, current });
      else if (this.#isWatched) this.#publish({ status: 'none', current });
    } catch (error) {
      console.error('[updates] The check failed:', error);
      const message = error instanceof Error ? error.message : String(error);
      if (this.#isWatched) this.#publish({ status: 'error', message });
    } finally {
      this.#progress = undefined;
      this.#isWatched = false;
    }
  }

  #tell(state: UpdateState): void {
    this.#progress = state;
    if (this.#isWatched) this.#publish(state);
  }

  /** Puts the newest release beside the running one; nothing when there is none. */
  async #stage(): Promise<string | undefined> {
    const { platform, arch, installation, feed } = this.#copy;
    const answer = await fetch(feed!.list);
    if (!answer.ok) throw new Error(`The list of releases can't be read (${answer.status}).`);
    const running = { version: installation!.version, system: `${platform}-${arch}`, key: feed!.key };
    const release = newestRelease(await answer.json(), running);
    if (!release) return undefined;
    const { version } = release;
    let shown = -1;
    const file = await fetchRelease(release, feed!.list, this.#downloads, done => {
      const percent = Math.floor(done * 100);
      if (percent === shown) return;
      shown = percent;
      this.#tell({ status: 'loading', version, done });
    });
    await unpackRelease(file, release, installation!);
    return version;
  }

  /** The application ends: the next start is that of the newer version. Answers whether there is one. */
  async putInPlace(): Promise<boolean> {
    if (this.#staged === undefined) return false;
    console.info('[updates] installing', this.#staged);
    await startNext(this.#copy.installation!, this.#staged);
    return true;
  }
}
