// What rooms ask about the selected pictures, shapes and text boxes.

import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { StoryName } from '#docx/edit/document/story-name.ts';
import type { DrawingPlace } from '#docx/edit/objects/find-drawing.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import type { ObjectPainter } from '#pages/shared/objects/object-painter.ts';
import type { ShownObject } from './object-places.ts';

export interface ObjectSelection {
  /** The selected chart, and which of its elements is meant. */
  readonly charts: ChartEditor;
  /** The selected ones that are still there, back to front. */
  readonly all: readonly ShownObject[];
  /** The one selected object; of several, the one behind all others. */
  readonly shown: ShownObject | undefined;
  readonly place: DrawingPlace | undefined;
  readonly places: readonly DrawingPlace[];
  /** The texts of the selected boxes and shapes, in the document's order; of groups, those of all members. */
  readonly texts: readonly StoryName[];
  /** The box whose text somebody writes, while nothing is selected: its tab and frame show, and letters go into it. */
  readonly around: ShownObject | undefined;
  /** What can be edited on this page: groups, then their members. */
  readonly here: readonly ShownObject[];
  /** What can be edited on all pages and in all texts. */
  readonly everywhere: readonly ShownObject[];
  /** The page of the selected objects, else that of the caret. */
  readonly page: number;
  /** The handles cut parts of the picture off instead of sizing it. */
  readonly crops: boolean;
  readonly painter: ObjectPainter;
  toggleCrop(): void;
  /** Whoever changes the box around the caret means the box from then on. Answers whether there was one. */
  hold(): boolean;
  /** Selects objects of the page that is worked on. */
  choose(ids: readonly string[]): void;
  /** Runs an edit, after which the same objects are selected, also those that it stores in another way. */
  keeping(edit: () => void): void;
  /** Nothing is selected from now on. */
  drop(): void;
  /** Selects the object of that name, which a command has just put in. */
  selectNew(id: string): void;
  /** The text of the selected box is to go on in the next one that is clicked. */
  startLink(): void;
  /** Nothing for what stands in another text than the open one. */
  placeOf(object: ShownObject): DrawingPlace | undefined;
  /** How far below the top of the page's text the object's paragraph begins; nothing outside the body. */
  depthOfAnchor(object: ShownObject): number | undefined;
  /** The text that holds an object, and its place there: the box around the caret isn't in the text that is open. */
  standing(object: ShownObject): { readonly text: WordEditingDocument; readonly place?: DrawingPlace };
}
