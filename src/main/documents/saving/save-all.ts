// Save All: one document after the other, and one run at a time.
import type { Desk } from '#main/documents/registry/desk.ts';
import { type DocumentRecord, heldFirst } from '#main/documents/registry/document-record.ts';
import { textLanguage, tr } from '#types/tr.ts';
import type { Saving } from './saving.ts';

export class SaveAll {
  readonly #desk: Desk;
  readonly #saving: Pick<Saving, 'saveDocument'>;
  /** The run under way; whoever closes documents meanwhile waits for it. */
  running: Promise<void> | undefined;

  constructor(desk: Desk, saving: Pick<Saving, 'saveDocument'>) {
    this.#desk = desk;
    this.#saving = saving;
  }

  run(): Promise<void> {
    this.running ??= this.#saveEach().finally(() => {
      this.running = undefined;
    });
    return this.running;
  }

  /** A cancelled dialog or a failed save, which the page has told, stops the rest. */
  async #saveEach(): Promise<void> {
    const { registry } = this.#desk;
    const skipped: DocumentRecord[] = [];
    for (const doc of heldFirst(registry.all())) {
      if (!doc.dirty || !registry.holds(doc)) continue;
      const answer = await this.#saving.saveDocument(doc);
      if (answer === 'no-editor') skipped.push(doc);
      if (answer === 'not-saved' && registry.holds(doc) && doc.dirty) break;
    }
    const unsaved = skipped.filter(doc => registry.holds(doc) && doc.dirty);
    const front = this.#desk.workbench.frontId();
    if (unsaved.length === 0 || front === undefined) return;
    await this.#desk.dialogs.message(front, {
      kind: 'info',
      message: tr("Save All didn't save {names}.", { names: quotedNames(unsaved.map(({ name }) => name)) }),
      detail:
        unsaved.length === 1
          ? tr("Its tab hasn't been shown since kestro reopened it. Show the tab, then save it.")
          : tr("Their tabs haven't been shown since kestro reopened them. Show each tab, then save it."),
      buttons: [tr('OK')],
    });
  }
}

/** The names in quotation marks, as a sentence lists them. */
export function quotedNames(names: readonly string[]): string {
  return new Intl.ListFormat(textLanguage(), { type: 'conjunction' }).format(names.map(name => `"${name}"`));
}
