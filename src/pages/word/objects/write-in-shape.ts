// Leads the caret into the text of a selected shape, which gets one where it has none.
import { makeRoomForText } from '#docx/edit/objects/shapes/shape-text.ts';
import { connectorTypeOf } from '#drawing/geometry/connector-types.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import type { ShownObject } from './object-places.ts';

/** Whether a single shape or text box is selected that can hold text. */
export function holdsText({ objects: { all }, readOnly }: WordRooms): boolean {
  const [shown, ...others] = all;
  return shown !== undefined && others.length === 0 && !readOnly && isForText(shown);
}

export function isForText({ kind, model }: ShownObject): boolean {
  if (kind !== 'shape' || !('dataUri' in model)) return kind === 'textBox';
  const { geometry } = model.shape ?? {};
  const isLine = geometry?.kind === 'preset' && connectorTypeOf(geometry.preset) !== undefined;
  return model.graphic === undefined && !isLine;
}

/** Answers whether the caret is in the shape now. */
export function writeInShape(view: WordRooms): boolean {
  const { place } = view.objects;
  if (!place || !holdsText(view)) return false;
  view.editOnce(tr('Add Text'), makeRoomForText(place));
  const [text] = view.objects.texts;
  if (text) view.stories.write(text);
  return text !== undefined;
}
