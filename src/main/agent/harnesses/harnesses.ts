// The agents of model makers, which their logins need. They are large, so a person has them installed when they want one:
// from lists that name each package with its digest, into a folder of the application's own.
import { existsSync } from 'node:fs';
import { cp, mkdir, readdir, rename, rm, stat } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { HarnessId, HarnessStatus } from '#shared/channels/agent/models.ts';
import { systemProxy } from '#shell/desktop/proxy.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { installPackages } from './install-packages.ts';

/** Of the folder when all is there; only to show how far an installation is. */
const fullSizes: Readonly<Record<HarnessId, number>> = { claude: 378e6, codex: 423e6 };
const packages: Readonly<Record<HarnessId, string>> = {
  claude: '@anthropic-ai/claude-agent-sdk',
  codex: '@openai/codex-sdk',
};
const lookMs = 1000;
/** Companies may have one of their own, and say so as npm wants it. */
const usualRegistry = () => process.env.npm_config_registry || 'https://registry.npmjs.org';

export interface HarnessHost {
  /** Holds a folder with a list for each. */
  readonly lists: string;
  /** Where they are installed. */
  readonly folder: string;
  /** From where the packages come; the public registry when missing. */
  readonly registry?: string;
  readonly changed: () => void;
}

interface Installing {
  readonly stop: AbortController;
  size: number;
}

export class Harnesses {
  readonly #host: HarnessHost;
  readonly #installing = new Map<HarnessId, Installing>();

  constructor(host: HarnessHost) {
    this.#host = host;
  }

  isInstalled(id: HarnessId): boolean {
    return existsSync(join(this.#host.folder, id, 'node_modules', packages[id]));
  }

  status(id: HarnessId): HarnessStatus {
    const installing = this.#installing.get(id);
    if (!installing) return { state: this.isInstalled(id) ? 'installed' : 'missing', size: fullSizes[id] };
    const done = Math.min(0.99, installing.size / fullSizes[id]);
    return { state: 'installing', size: fullSizes[id], done };
  }

  /** Its code. The package is loaded from where it lies, and is no part of the application. */
  async load(id: HarnessId): Promise<unknown> {
    const folder = join(this.#host.folder, id);
    const entry = join(folder, 'node_modules', packages[id]);
    const { exports, main } = createRequire(join(folder, 'x.js'))(join(entry, 'package.json')) as {
      readonly exports?: { readonly '.'?: string | { readonly import?: string; readonly default?: string } };
      readonly main?: string;
    };
    const named = exports?.['.'];
    const file = typeof named === 'string' ? named : (named?.import ?? named?.default ?? main ?? 'index.js');
    return import(pathToFileURL(join(entry, file)).href);
  }

  /** Inside the folder of its packages; nothing when it isn't there. */
  find(id: HarnessId, ...path: readonly string[]): string | undefined {
    const file = join(this.#host.folder, id, 'node_modules', ...path);
    return existsSync(file) ? file : undefined;
  }

  /** Settles when it can be used. What was begun and not finished leaves nothing behind. */
  async install(id: HarnessId): Promise<void> {
    if (this.#installing.has(id) || this.isInstalled(id)) return;
    const own: Installing = { stop: new AbortController(), size: 0 };
    this.#installing.set(id, own);
    const { folder, lists, changed } = this.#host;
    const begun = join(folder, `.new-${id}`);
    const looking = setInterval(() => {
      void sizeOf(begun).then(size => {
        own.size = size;
        changed();
      });
    }, lookMs);
    changed();
    try {
      await rm(begun, { recursive: true, force: true });
      await mkdir(folder, { recursive: true });
      await cp(join(lists, id), begun, { recursive: true });
      await bringPackages(begun, this.#host.registry ?? usualRegistry(), own.stop.signal);
      await rm(join(folder, id), { recursive: true, force: true });
      await rename(begun, join(folder, id));
    } finally {
      clearInterval(looking);
      this.#installing.delete(id);
      await rm(begun, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
      changed();
    }
  }

  cancelInstall(id: HarnessId): void {
    this.#installing.get(id)?.stop.abort();
  }

  async remove(id: HarnessId): Promise<void> {
    await rm(join(this.#host.folder, id), { recursive: true, force: true, maxRetries: 5 });
    this.#host.changed();
  }
}

async function bringPackages(folder: string, registry: string, signal: AbortSignal): Promise<void> {
  try {
    await installPackages(folder, { registry, proxy: await systemProxy() }, signal);
  } catch (cause) {
    if (signal.aborted) throw new UserFacingError(tr('The installation was given up.'));
    throw new UserFacingError(
      tr(
        'The installation didn’t finish. Check your internet connection and the free space, then try again.',
      ),
      { cause },
    );
  }
}

async function sizeOf(folder: string): Promise<number> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true }).catch(() => []);
  const files = entries.filter(entry => entry.isFile());
  const sizes = await Promise.all(
    files.map(({ parentPath, name }) =>
      stat(join(parentPath, name)).then(
        ({ size }) => size,
        () => 0,
      ),
    ),
  );
  return sizes.reduce((total, size) => total + size, 0);
}
