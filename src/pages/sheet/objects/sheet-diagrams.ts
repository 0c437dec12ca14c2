// The diagrams of the sheet in front, as the window's tools for diagrams know them.

import type { ShownItem } from '#objects/diagrams/shown-items.ts';
import type { DiagramHost } from '#pages/shared/diagrams/diagram-host.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { DiagramFacts } from '#smartart/model/diagram-facts.ts';
import type { SelectedDiagram } from './diagram-actions.ts';

export class SheetDiagrams implements DiagramHost {
  readonly #view: SheetEditor;
  /** What was told last, for edits that end when something else is selected. */
  #last: SelectedDiagram | undefined;

  constructor(view: SheetEditor) {
    this.#view = view;
  }

  get readOnly(): boolean {
    return this.#view.objects.readOnly;
  }

  /**
   * Asking also remembers. When no diagram is told, `#last` stays as it was, so an edit that ends
   * late still finds its facts.
   */
  diagram(): string | undefined {
    const told = this.#view.sheet?.objects.diagram;
    if (told) this.#last = told;
    return told?.id;
  }

  /**
   * The call to `diagram` is for its side effect: it brings `#last` up to date before the ids are
   * compared. Any diagram other than the last one told gets undefined.
   */
  facts(diagram: string): DiagramFacts | undefined {
    this.diagram();
    return this.#last?.id === diagram ? this.#last.facts : undefined;
  }

  shown(diagram: string): readonly ShownItem[] {
    this.diagram();
    return this.#last?.id === diagram ? this.#last.shown : [];
  }

  do(done: Promise<unknown>): void {
    this.#view.do(done);
  }

  /**
   * Typing in progress has to be taken first; if it isn't, nothing is inserted.
   */
  async insert(layoutId: string): Promise<void> {
    const { typing, client } = this.#view;
    if (await typing.taken()) await client.run('insertDiagram', layoutId);
  }

  /**
   * The id is compared after the wait, since another diagram may have become the last one
   * meanwhile and must not get these facts. What was shown stays; just the facts are replaced.
   */
  async edit(diagram: string, name: string, edit: DiagramEdit, joins?: string): Promise<void> {
    const facts = await this.#view.client.run('editDiagram', diagram, name, edit, joins);
    if (facts && this.#last?.id === diagram) this.#last = { ...this.#last, facts };
  }

  openText(): void {
    this.#view.panes.show('smartArtText');
  }
}
