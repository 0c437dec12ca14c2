// What a save takes along of a presentation, and what the editor learns of it: edits go on meanwhile.
import { VersionsBeingSaved } from '#pages/shared/editor/versions-being-saved.ts';
import { equationPictures } from '#pages/slides/equations/equation-pictures.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { storedMarks } from '#pages/slides/spelling/stored-marks.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { SavePayload } from '#shared/documents/documents.ts';
import { damageInSavedFile } from './damage-notices.ts';
import { lastViewOf } from './last-view.ts';

export class DeckSaves {
  readonly #view: SlideTools;
  readonly #handedOver = new VersionsBeingSaved<object>();
  /** A person hears once what is wrong with a saved file. */
  #knowsDamage = false;

  constructor(view: SlideTools) {
    this.#view = view;
  }

  /** All that was edited, also what is still being typed. */
  async save(automatic?: boolean): Promise<SavePayload> {
    const view = this.#view;
    await view.charts.host.data?.cells?.finish(automatic);
    view.input.finish();
    // A step that can't be applied would keep all others from being saved.
    await view.editor.applied();
    this.#handedOver.handOver(view.editor.generation, view.editor.state);
    return this.copy();
  }

  /** The edits as they are now, for a file that doesn't become the document's own; with these, which aren't made yet. */
  async copy(more: readonly DeckOperation[] = []): Promise<SavePayload> {
    const editGeneration = this.#view.editor.generation;
    return { editGeneration, operations: [...(await this.#operations()), ...more] };
  }

  /** The edits up to this one are on disk; `repairs` tells what the save mended. */
  saved(editGeneration: number, repairs?: readonly string[]): void {
    const view = this.#view;
    const state = this.#handedOver.saved(editGeneration);
    if (state) view.editor.saved(state);
    const damage = this.#knowsDamage ? undefined : damageInSavedFile(view.deck, repairs);
    this.#knowsDamage = true;
    if (damage) view.host.notify(damage);
  }

  /** As the deck is now, whatever the person does while words are looked up. */
  async #operations(): Promise<readonly DeckOperation[]> {
    const { editor, session, spelling } = this.#view;
    const { deck, opened } = editor;
    const edits = editor.operations();
    // Where nothing else changed, the file stays as it is.
    const operations = edits.length > 0 ? [...edits, ...lastViewOf(this.#view, opened)] : edits;
    const [marks, pictures] = await Promise.all([
      storedMarks(deck, spelling.isDeckChecked ? undefined : opened),
      equationPictures(session, deck, opened),
    ]);
    return [...operations, ...marks, ...pictures];
  }
}
