// What an editor answers about its diagrams. It gets the gallery, the tab, the menu and the text pane for them.

import type { ShownItem } from '#objects/diagrams/shown-items.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { DiagramFacts } from '#smartart/model/diagram-facts.ts';

export interface DiagramHost {
  readonly readOnly: boolean;
  /** Names the only selected object, where that is a diagram. */
  diagram(): string | undefined;
  /** Also of a diagram that was selected before. */
  facts(diagram: string): DiagramFacts | undefined;
  /** How it shows its items, in editors in which its shapes are no objects of their own. */
  shown?(diagram: string): readonly ShownItem[];
  /** In the others, opens the text of the shape that shows an item; `false` where none is its own. */
  write?(diagram: string, item: string): boolean;
  /** There, a person went to an item by the text pane: no other shape keeps a frame of its own. */
  went?(diagram: string, item: string): void;
  /** Shows why typing into a shape failed. */
  do?(done: Promise<unknown>): void;
  /** Puts one into the document and selects it. */
  insert(layoutId: string): void | Promise<void>;
  /**
   * Edits the diagram of that name, whatever is selected by then. `name` is that of the undo step; new texts with the same
   * `joins` replace each other there. Settles once `facts` tell of it; the next edit needn't wait for that.
   */
  edit(diagram: string, name: string, edit: DiagramEdit, joins?: string): Promise<void>;
  /** Told of edits that are still to come: what a person does in the document meanwhile must follow them. */
  expect?(edits: Promise<unknown>): void;
  /** Puts plain shapes or text in the selected diagram's place, where the document can hold them. */
  convert?(to: 'shapes' | 'text'): void | Promise<void>;
  /** Shows the pane with the diagram's texts. */
  openText(): void;
}
