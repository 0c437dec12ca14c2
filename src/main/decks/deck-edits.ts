// Decks in which somebody edits, with their steps so far. The thread loads this code by itself, since reading a deck needs
// none of it.
import { setChartWorkbooks } from '#charts/create/chart-workbook.ts';
import type { PartialFile } from '#core/zip/distant-data.ts';
import type { MediaEntry } from '#pptx/deck-model/deck.ts';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import type { ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import { clearShapeViews } from '#pptx/edit/shapes/shape-view.ts';
import { changeByEdits } from '#pptx/editor/apply-edits.ts';
import { EditedDeck } from '#pptx/editor/edited-deck.ts';
import { writeChanges } from '#pptx/stored/package/write-package.ts';
import type { DeckRequest } from './deck-messages.ts';

type EditRequest = Extract<DeckRequest, { ask: 'step' | 'slides' | 'counts' }>;

const json = (value: unknown) => new TextEncoder().encode(JSON.stringify(value));

export class DeckEdits {
  readonly #decks = new Map<string, EditedDeck>();
  #workbooks: Promise<void> | undefined;

  forget(deck: string): void {
    this.#decks.delete(deck);
    clearShapeViews();
  }

  /** The bytes of a part, as the steps left them; nothing where there are none. */
  part(deck: string, path: string): Uint8Array | undefined {
    return this.#decks.get(deck)?.part(path);
  }

  picture(deck: string, path: string): MediaEntry | undefined {
    return this.#decks.get(deck)?.picture(path);
  }

  /** What changed, or the slides that were asked for; nothing when the steps before aren't known. */
  async answer(request: EditRequest): Promise<Uint8Array | undefined> {
    const { deck: key, bytes, kept } = request;
    const steps = request.ask === 'step' ? new TextDecoder().decode(request.steps) : '';
    const ready = this.#readyFor(steps);
    if (ready) await ready;
    let deck = this.#decks.get(key);
    if (deck === undefined) this.#decks.set(key, (deck = new EditedDeck(bytes)));
    if (!deck.holds(kept)) return undefined;
    if (request.ask === 'slides') return deck.slidesOnly(kept, request.slides);
    return json(request.ask === 'counts' ? deck.counts(kept) : deck.edit(kept, JSON.parse(steps)));
  }

  /** The file with a batch of edits in it, and what had to be repaired. */
  async applied(request: Extract<DeckRequest, { ask: 'edited' }>): Promise<{
    readonly file: PartialFile;
    readonly repairs: readonly string[];
  }> {
    const { bytes: file, partial, by, previousRevision } = request;
    const operations = request.operations as readonly PptxEditOperation[];
    await this.#readyFor(
      JSON.stringify(
        operations.map(({ type, shape }) => [type, (shape as Partial<ShapeInsert> | undefined)?.children]),
      ),
    );
    const { parts, leftOut, notes } = await changeByEdits(file, operations, {
      stamp: { at: new Date(), by, previousRevision },
      partial,
    });
    for (const reason of leftOut) console.warn('[recovery] an edit was left out:', reason);
    return { file: writeChanges(parts, file), repairs: notes };
  }

  /** Charts bring a workbook along, whose engine is loaded when the first one is made, changed or translated. Later steps wait for it. */
  #readyFor(steps: string): Promise<void> | undefined {
    // A new group may hold a chart, too.
    if (/"(?:chart[."]|frame\.texts)/.test(steps))
      this.#workbooks ??= import('#xlsx/embedded/chart-workbook.ts').then(({ embeddedWorkbooks }) =>
        setChartWorkbooks(embeddedWorkbooks),
      );
    return this.#workbooks;
  }
}
