// Workbooks that read each other while both are open, in one window or several: whoever changed says so, and the readers ask
// for what their formulas name there.
import { kestro } from '#bridge/kestro.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { IPC } from '#shared/channels.ts';
import type { SourceValues } from '#xlsx/edit/links/source-values.ts';

type Message =
  | { readonly kind: 'changed'; readonly source: string }
  | {
      readonly kind: 'ask';
      readonly source: string;
      readonly reader: string;
      readonly texts: readonly string[];
    }
  | {
      readonly kind: 'values';
      readonly source: string;
      readonly reader: string;
      readonly values: SourceValues;
    };

/** Many edits are told once. */
const restMs = 250;

export class FollowedSources {
  readonly #view: SheetEditor;
  /** Other instances on the page hear it, too. */
  readonly #channel = new BroadcastChannel('linked workbooks');
  readonly #stop: () => void;
  #generation: number;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(view: SheetEditor) {
    this.#view = view;
    this.#generation = view.state().editGeneration;
    this.#channel.onmessage = ({ data }: MessageEvent<Message>) => void this.#hear(data).catch(console.error);
    this.#stop = view.subscribe(() => this.#changed());
    // An undo brings back what was known before the source changed; a source may be open already, with later edits.
    this.#changed(true);
  }

  close(): void {
    clearTimeout(this.#timer);
    this.#stop();
    this.#channel.close();
  }

  #changed(isFirst = false): void {
    const { editGeneration } = this.#view.state();
    if (editGeneration === this.#generation && !isFirst) return;
    this.#generation = editGeneration;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      this.#post({ kind: 'changed', source: this.#view.docId });
      this.#askAll().catch(console.error);
    }, restMs);
  }

  #post(message: Message): void {
    this.#channel.postMessage(message);
  }

  async #hear(message: Message): Promise<void> {
    const { docId, client } = this.#view;
    if (message.kind === 'changed') await this.#askAll(message.source);
    else if (message.kind === 'ask' && message.source === docId) {
      const values = await client.run('answerReader', message.texts);
      if (values) this.#post({ ...message, kind: 'values', values });
    } else if (message.kind === 'values' && message.reader === docId) {
      const number = (await this.#links()).find(({ source }) => source === message.source)?.number;
      if (number !== undefined) await client.run('followSource', number, message.values);
    }
  }

  /** Asks one source, or all that are open. */
  async #askAll(only?: string): Promise<void> {
    for (const { source, reads } of await this.#links())
      if (only === undefined || source === only)
        this.#post({ kind: 'ask', source, reader: this.#view.docId, texts: reads });
  }

  /** Links to workbooks that are open, with what formulas read there. */
  async #links() {
    const { docId, client, sheet } = this.#view;
    const linked = sheet?.formulas.linkedFiles ?? [];
    if (linked.length === 0) return [];
    const targets = linked.map(({ target }) => target);
    const open = await kestro().request(IPC.openSources, { docId, targets });
    const sources = new Map(linked.map(({ number }, at) => [number, open[at]]));
    // All formulas are looked at only where that is of use.
    if (open.every(source => !source)) return [];
    const files = await client.run('linkedFiles');
    return files.flatMap(({ link, reads }) => {
      const source = typeof link === 'number' && sources.get(link);
      return source ? [{ number: link, reads, source }] : [];
    });
  }
}
