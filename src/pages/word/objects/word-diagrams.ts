// The diagrams of a Word document, as the window's tools for diagrams know them.
import { diagramDataOf, editDiagram, insertDiagram } from '#docx/edit/objects/diagrams/diagram-commands.ts';
import type { DiagramHost } from '#pages/shared/diagrams/diagram-host.ts';
import { insertAndSelect } from '#pages/word/commands/object-commands.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import { type DiagramFacts, diagramFacts } from '#smartart/model/diagram-facts.ts';
import { tr } from '#types/tr.ts';
import { idOf } from './object-places.ts';

export class WordDiagrams implements DiagramHost {
  readonly #view: WordView;

  constructor(view: WordView) {
    this.#view = view;
  }

  get readOnly(): boolean {
    return this.#view.readOnly;
  }

  /** The data of the only selected object. */
  get #data(): string | undefined {
    const { all, place } = this.#view.objects;
    return place && all.length === 1 ? diagramDataOf(this.#view.session.document, place) : undefined;
  }

  diagram(): string | undefined {
    const { shown } = this.#view.objects;
    return shown && this.#data !== undefined ? idOf(shown) : undefined;
  }

  facts(): DiagramFacts | undefined {
    const data = this.#data;
    if (data === undefined) return undefined;
    const { package: source } = this.#view.session.document;
    return source.derived(data, 'diagram facts', () => diagramFacts(source.xml(data)));
  }

  insert(layoutId: string): void {
    insertAndSelect(this.#view, tr('Insert SmartArt'), insertDiagram({ layoutId }));
    this.openText();
  }

  async edit(name: string, edit: DiagramEdit, joins?: string): Promise<void> {
    const { place } = this.#view.objects;
    if (place) this.#view.editOnce(name, editDiagram(place, edit), joins === undefined ? {} : { joins });
  }

  openText(): void {
    this.#view.panes.show('smartArtText');
  }
}
