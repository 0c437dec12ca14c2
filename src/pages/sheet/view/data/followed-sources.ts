// Workbooks that read each other while both are open, in one window or several: whoever changed says so, and the readers ask
// for what their formulas name there. Of closed ones, the file is read where formulas were copied.
import { kestro } from '#bridge/kestro.ts';
import type { SourceStep } from '#pages/sheet/formulas/links/heard-steps.ts';
import type { FileToRead } from '#pages/sheet/formulas/links/link-actions.ts';
import type { AnswerToReader } from '#pages/sheet/formulas/links/open-books.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { outerPrefix } from '#pages/sheet/typing/outer-reference.ts';
import { readBooks, withLinks } from '#pages/sheet/typing/typed-links.ts';
import type { ReadLink } from '#pages/sheet/worker/session/requests/linked-step.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

type Message =
  | { readonly kind: 'changed' | 'filed' | 'dropped'; readonly source: string }
  | {
      readonly kind: 'ask';
      readonly id: number;
      readonly source: string;
      readonly reader: string;
      readonly texts: readonly string[];
      /** The last change there that the reader knows of. */
      readonly asOf: string | undefined;
    }
  | {
      readonly kind: 'values';
      /** That of the question. */
      readonly id: number;
      readonly source: string;
      readonly reader: string;
      /** Nothing where the reader wants too much. */
      readonly answer: AnswerToReader | undefined;
    };

/** Many edits are told once. */
const restMs = 250;
/** A save doesn't wait longer for a source that is busy. */
const patienceMs = 3000;

export class FollowedSources {
  readonly #view: SheetEditor;
  /** Other instances on the page hear it, too. */
  readonly #channel = new BroadcastChannel('linked workbooks');
  readonly #stop: () => void;
  #generation: number;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The open documents behind the links, by the links' numbers, as they were found last. */
  #found: ReadonlyMap<number, string> = new Map();
  /** By the open document: what its readers go back to when it is closed without a save. */
  readonly #ifDropped = new Map<string, SourceStep>();
  /** What goes on when a question is answered, by its id. */
  readonly #asked = new Map<number, () => void>();
  #lastAsked = 0;
  /** One after the other: each looks at what came since the last one. */
  #copied: Promise<void> = Promise.resolve();

  constructor(view: SheetEditor) {
    this.#view = view;
    this.#generation = view.state().editGeneration;
    this.#channel.onmessage = ({ data }: MessageEvent<Message>) => void this.#hear(data).catch(console.error);
    this.#stop = view.subscribe(() => this.#changed());
    // An undo brings back what was known before the source changed; a source may be open already, with later edits.
    this.#changed(true);
  }

  close(): void {
    if (this.#view.state().unsaved) this.#post({ kind: 'dropped', source: this.#view.docId });
    clearTimeout(this.#timer);
    this.#stop();
    this.#channel.close();
  }

  /** The workbook has another file from now on: links lead there. */
  filed(): void {
    this.#post({ kind: 'filed', source: this.#view.docId });
  }

  #changed(isFirst = false): void {
    const { editGeneration } = this.#view.state();
    if (editGeneration === this.#generation && !isFirst) return;
    this.#generation = editGeneration;
    void this.copiedRead();
    clearTimeout(this.#timer);
    this.#timer = setTimeout(
      () => {
        this.#post({ kind: 'changed', source: this.#view.docId });
        this.#askAll().catch(console.error);
      },
      isFirst ? 0 : restMs,
    );
  }

  #post(message: Message): void {
    this.#channel.postMessage(message);
  }

  async #hear(message: Message): Promise<void> {
    const { docId, client } = this.#view;
    if (message.kind === 'changed') await this.#askAll(message.source);
    else if (message.kind === 'filed') await this.#followFile(message.source);
    else if (message.kind === 'dropped') await this.#goBack(message.source);
    else if (message.kind === 'ask' && message.source === docId) {
      const { id, source, reader, texts, asOf } = message;
      const answer = await client.run('answerReader', texts, asOf);
      this.#post({ kind: 'values', id, source, reader, answer });
    } else if (message.kind === 'values' && message.reader === docId) {
      if (message.answer) await this.#take(message.source, message.answer);
      this.#asked.get(message.id)?.();
    }
  }

  async #take(from: string, answer: AnswerToReader): Promise<void> {
    const number = (await this.#links()).find(({ source }) => source === from)?.number;
    if (number === undefined) return;
    const { ifDropped } = answer;
    if (ifDropped) this.#ifDropped.set(from, ifDropped);
    else this.#ifDropped.delete(from);
    await this.#follow(number, answer);
  }

  /** The file never had what formulas followed there: they would read other cells of it from now on. */
  async #goBack(source: string): Promise<void> {
    const step = this.#ifDropped.get(source);
    const number = [...this.#found].find(([, found]) => found === source)?.[0];
    this.#ifDropped.delete(source);
    if (!step || number === undefined) return;
    // It may only have gone to another window.
    const isOpen = (await this.#links()).some(each => each.source === source);
    if (!isOpen) await this.#follow(number, step);
  }

  /** Cells may have gone from there to yet another workbook, or subtotals come between them. */
  async #follow(number: number, answer: SourceStep): Promise<void> {
    const { docId, client, host } = this.#view;
    const links: ReadLink[] = [];
    for (const home of await client.run('homesOfMoved', number, answer.changes)) {
      const linked = await withLinks(client, docId, `=${outerPrefix(home, home.sheet)}A1`);
      links.push(...(linked?.links ?? []));
    }
    const name = await client.run('countingSubtotals', number, answer.changes);
    await client.run('followSource', number, answer, links);
    if (name !== undefined)
      host.notify(tr('Sums in “{name}” count the new subtotals, too: it reads their list.', { name }));
  }

  /** Asks one source, or all that are open, and settles when their answers are taken over. */
  async #askAll(only?: string): Promise<void> {
    const asked = (await this.#links()).filter(({ source }) => only === undefined || source === only);
    const reader = this.#view.docId;
    const answers = asked.map(({ source, reads, asOf }) => {
      const id = ++this.#lastAsked;
      const { promise, resolve } = Promise.withResolvers<void>();
      const late = setTimeout(resolve, patienceMs);
      this.#asked.set(id, resolve);
      this.#post({ kind: 'ask', id, source, reader, texts: reads, asOf });
      return promise.then(() => {
        clearTimeout(late);
        this.#asked.delete(id);
      });
    });
    await Promise.all(answers);
  }

  /** Settles when copied formulas have what they read in other workbooks, also those of the last step; never fails. */
  copiedRead(): Promise<void> {
    this.#copied = this.#copied.then(() => this.#readForCopied()).catch(console.error);
    return this.#copied;
  }

  /** Copies of a formula may read other cells than it does. */
  async #readForCopied(): Promise<void> {
    const { docId, client, sheet } = this.#view;
    if (!sheet?.formulas.linkedFiles.length) return;
    const files = await client.run('filesOfCopied');
    if (files.length === 0) return;
    const targets = files.map(({ file }) => file);
    const open = await kestro().request(IPC.openSources, { docId, targets });
    const closed = files.filter((_, at) => !open[at]);
    await Promise.all([closed.length < files.length && this.#askAll(), this.#readClosed(closed)]);
  }

  async #readClosed(files: readonly FileToRead[]): Promise<void> {
    const { docId, client } = this.#view;
    const read = await readBooks(docId, files);
    if (read?.links.length) await client.run('completeLinks', read.links);
  }

  async #followFile(source: string): Promise<void> {
    const { docId, client } = this.#view;
    for (const [number, found] of this.#found) {
      if (found !== source) continue;
      const address = await kestro().request(IPC.sourceAddress, { docId, source });
      if (address !== null) await client.run('followFile', number, address);
    }
    // It may be the file now that a link has missed.
    await this.#askAll(source);
  }

  /** Links to workbooks that are open, with what formulas read there. */
  async #links() {
    const { docId, client, host, sheet } = this.#view;
    const linked = sheet?.formulas.linkedFiles ?? [];
    if (linked.length === 0) return [];
    const targets = linked.map(({ target }) => target);
    const open = await kestro().request(IPC.openSources, { docId, targets });
    const sources = new Map(linked.map(({ number }, at) => [number, open[at]]));
    this.#found = new Map([...sources].flatMap(([number, source]) => (source ? [[number, source]] : [])));
    if (open.every(Boolean)) host.dropLinkOffer();
    // All formulas are looked at only where that is of use.
    if (open.every(source => !source)) return [];
    const files = await client.run('linkedFiles');
    return files.flatMap(({ link, reads, asOf }) => {
      const source = typeof link === 'number' && sources.get(link);
      return source ? [{ number: link, reads, source, asOf }] : [];
    });
  }
}
