// Reads the files behind a document's links, each once, and hands them to its editor.
import { kestro } from '#bridge/kestro.ts';
import type { ViewHost } from '#pages/shared/document-view.ts';
import type { LinkedFileState } from '#shared/channels/documents/linked-files.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import type { DocumentLink, LinkEditor, LinkedWorkbook } from './link-editor.ts';

/** A file with all that the document takes from it. */
export interface LinkSource {
  readonly target: string;
  /** As the document would name it now. */
  readonly address: string;
  readonly links: readonly DocumentLink[];
  readonly state: LinkedFileState;
}

export class LinkDesk {
  readonly #editor: LinkEditor;
  readonly #host: Pick<ViewHost, 'dropLinkOffer'>;

  constructor(editor: LinkEditor, host: Pick<ViewHost, 'dropLinkOffer'>) {
    this.#editor = editor;
    this.#host = host;
  }

  get readOnly(): boolean {
    return this.#editor.readOnly;
  }

  get part(): string | undefined {
    return this.#editor.part;
  }

  /** By file, in the order of the document. Nobody is asked, and no other machine is reached for. */
  async sources(): Promise<readonly LinkSource[]> {
    const byTarget = Map.groupBy(await this.#editor.links(), ({ target }) => target);
    const targets = [...byTarget.keys()];
    if (targets.length === 0) return [];
    const asked = { docId: this.#editor.docId, targets };
    const [states, addresses] = await Promise.all([
      kestro().request(IPC.linkedFileStates, asked),
      kestro().request(IPC.savedAddresses, asked),
    ]);
    return targets.map((target, at) => ({
      target,
      address: addresses[at]!,
      links: byTarget.get(target)!,
      state: states[at]!,
    }));
  }

  async updateAll(): Promise<void> {
    await this.update(await this.sources());
    this.#host.dropLinkOffer();
  }

  /** When the document is opened. Files that aren't here stay out of the way; whoever has to agree is asked. */
  async updateOpened(): Promise<void> {
    if (this.readOnly || !(await this.#editor.links()).some(link => link.updatesItself)) return;
    const sources = (await this.sources()).filter(({ state }) => state === 'open' || state === 'there');
    await this.update(
      sources.map(source => ({ ...source, links: source.links.filter(link => link.updatesItself) })),
    );
  }

  /** Those of the links with these ids. */
  async updateOnly(ids: ReadonlySet<string>): Promise<void> {
    const sources = await this.sources();
    const own = sources.map(source => ({ ...source, links: source.links.filter(({ id }) => ids.has(id)) }));
    await this.update(own);
  }

  /** Files that can't be read are told together, once the others have been taken over. */
  async update(sources: readonly LinkSource[]): Promise<void> {
    const taken: (readonly [DocumentLink, LinkedWorkbook])[] = [];
    const refused: string[] = [];
    for (const { target, links } of sources) {
      const wanted = links.filter(({ isFixed }) => !isFixed);
      if (wanted.length === 0) continue;
      const file = await kestro().request(IPC.readLinkedFile, { docId: this.#editor.docId, target });
      if (file === null) continue;
      if ('error' in file) refused.push(file.error);
      else taken.push(...wanted.map(link => [link, file] as const));
    }
    if (taken.length > 0) refused.push(...(await this.#editor.update(taken)));
    tell(refused);
  }

  /** Asks for another file; nothing changes when none is chosen. */
  async changeSource({ links }: LinkSource): Promise<void> {
    const file = await kestro().request(IPC.chooseLinkedFile, { docId: this.#editor.docId });
    if (file === null) return;
    if ('error' in file) throw new UserFacingError(file.error);
    tell(await this.#editor.lead(links, file));
  }

  openSource({ target }: LinkSource): Promise<void> {
    return kestro().request(IPC.openLinkedFile, { docId: this.#editor.docId, target });
  }

  async break({ links }: LinkSource): Promise<void> {
    tell(await this.#editor.break(links));
  }
}

function tell(refused: readonly string[]): void {
  if (refused.length > 0) throw new UserFacingError([...new Set(refused)].join('\n'));
}
