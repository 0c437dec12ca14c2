// The person's own templates, for scripts: they lie outside of every project. Of presentations the designs are kept, so
// that one is known again without opening them all.
import { basename, extname } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readJsonState } from '#main/files/stores/json-state.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import type { OfficeThreads } from '#main/office/office-threads.ts';
import { readTemplates } from '#main/templates/personal-templates.ts';
import type { StoredMaster } from '#pptx/generate/design/fingerprints.ts';
import type { NamedDesign } from '#shared/agent/script-host.ts';
import type { TemplateEntry } from '#shared/channels/documents/templates.ts';

export interface OwnTemplatesHost {
  readonly folder: string;
  /** Where designs are kept. */
  readonly file: string;
  readonly threads: Pick<OfficeThreads, 'run'>;
}

interface KeptDesign extends Pick<TemplateEntry, 'path' | 'version'> {
  /** Nothing for a template without a design, or one that can't be read. */
  readonly master?: StoredMaster;
}

const start = '/templates/';
/** No project has a file of this path. */
const nameOf = ({ path }: Pick<TemplateEntry, 'path'>) => `${start}${basename(path)}`;
const isKept = (value: unknown): value is readonly KeptDesign[] => Array.isArray(value);

export class OwnTemplates {
  readonly #host: OwnTemplatesHost;

  constructor(host: OwnTemplatesHost) {
    this.#host = host;
  }

  async #entries(): Promise<readonly TemplateEntry[]> {
    return (await readTemplates(this.#host.folder)) ?? [];
  }

  async list(): Promise<readonly string[]> {
    return (await this.#entries()).map(nameOf);
  }

  /** The file of a listed template; nothing for any other path. */
  async fileOf(path: string): Promise<string | undefined> {
    if (!path.startsWith(start)) return undefined;
    const found = (await this.#entries()).find(entry => nameOf(entry) === path);
    if (!found) throw new Error(`There is no template “${basename(path, extname(path))}”.`);
    return found.path;
  }

  async designs(): Promise<readonly NamedDesign[]> {
    const { file, threads } = this.#host;
    const kept = (await readJsonState(file, isKept)) ?? [];
    const decks = (await this.#entries()).filter(({ kind }) => kind === 'pptx');
    const now = await Promise.all(
      decks.map(async ({ path, version }): Promise<KeptDesign> => {
        const known = kept.find(each => each.path === path && each.version === version);
        if (known) return known;
        const read = async () => threads.run({ ask: 'design', bytes: await readBytes(path) });
        const { master } = await read().catch(() => ({ master: undefined }));
        return { path, version, ...(master && { master }) };
      }),
    );
    if (now.length !== kept.length || now.some(each => !kept.includes(each)))
      await writeAtomically(file, JSON.stringify(now));
    return now.flatMap(each => (each.master ? { name: nameOf(each), master: each.master } : []));
  }
}
