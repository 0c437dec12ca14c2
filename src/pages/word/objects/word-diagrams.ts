// The diagrams of a Word document, as the window's tools for diagrams know them.
import {
  diagramDataOf,
  diagramItems,
  editDiagram,
  insertDiagram,
} from '#docx/edit/objects/diagrams/diagram-commands.ts';
import type { ShownItem } from '#objects/diagrams/shown-items.ts';
import type { DiagramHost } from '#pages/shared/diagrams/diagram-host.ts';
import { insertAndSelect } from '#pages/word/objects/put-objects.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import { type DiagramFacts, diagramFacts } from '#smartart/model/diagram-facts.ts';
import { tr } from '#types/tr.ts';
import { idOf, type ShownObject } from './object-places.ts';

/**
 * diagram() has to be asked first: it remembers the selected object under its id, and facts, shown
 * and edit answer only for that id. For another id they give nothing, an empty list, or leave the
 * document alone.
 */
export class WordDiagrams implements DiagramHost {
  readonly #view: WordRooms;
  /** The diagram that was selected last. */
  #last: { readonly id: string; readonly object: ShownObject } | undefined;

  constructor(view: WordRooms) {
    this.#view = view;
  }

  get readOnly(): boolean {
    return !this.#view.mayEdit;
  }

  /**
   * Gives an id only if exactly one object is selected and it has diagram data. Otherwise #last
   * stays as it was, so a pane can still finish its work on the diagram that was just left.
   */
  diagram(): string | undefined {
    const { all } = this.#view.objects;
    const [object, ...others] = all;
    if (!object || others.length > 0 || this.#dataOf(object) === undefined) return undefined;
    const id = idOf(object);
    this.#last = { id, object };
    return id;
  }

  /**
   * The place is looked up on each call, since edits elsewhere can move the object to another
   * paragraph.
   */
  #dataOf(object: ShownObject): string | undefined {
    const place = this.#view.objects.placeOf(object);
    return place && diagramDataOf(this.#view.session.document, place);
  }

  facts(diagram: string): DiagramFacts | undefined {
    const data = this.#last?.id === diagram ? this.#dataOf(this.#last.object) : undefined;
    if (data === undefined) return undefined;
    const { package: source } = this.#view.session.document;
    return source.derived(data, 'diagram facts', () => diagramFacts(source.xml(data)));
  }

  shown(diagram: string): readonly ShownItem[] {
    const { document } = this.#view.session;
    const object = this.#last?.id === diagram ? this.#last.object : undefined;
    const place = object && this.#view.objects.placeOf(object);
    return place ? diagramItems(document, place) : [];
  }

  /**
   * For work that nobody awaits: a rejection is shown in the window instead of being lost.
   */
  do(done: Promise<unknown>): void {
    done.catch(error => this.#view.host.showError(error));
  }

  insert(layoutId: string): void {
    insertAndSelect(this.#view, tr('Insert SmartArt'), insertDiagram({ layoutId }));
  }

  /**
   * As the method is async, an error thrown while editing comes out as a rejected promise, which
   * `do` can show. `joins` is passed on only if it is given.
   */
  async edit(diagram: string, name: string, edit: DiagramEdit, joins?: string): Promise<void> {
    const place = this.#last?.id === diagram ? this.#view.objects.placeOf(this.#last.object) : undefined;
    if (place) this.#view.editOnce(name, editDiagram(place, edit), joins === undefined ? {} : { joins });
  }

  openText(): void {
    this.#view.panes.show('smartArtText');
  }
}
