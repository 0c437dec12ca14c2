// Pictures, shapes and text boxes that came or went have a frame in their reviewer's color; a broken one tells that they go.

import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { RevisionMark } from '#docx/model/run.ts';
import type { Outline } from '#drawing/model/paint.ts';
import { removesText } from './markup-options.ts';

const frameWidth = 1.5;

export type ColorOf = (revision: RevisionMark) => string | undefined;

/** The same record for the same object; the object itself where no color is given. */
export function objectFrames(colorOf: ColorOf) {
  const framed = new WeakMap<object, DrawingImage | DrawingTextBox>();
  return <T extends DrawingImage | DrawingTextBox>(object: T, revision: RevisionMark | undefined): T => {
    const color = revision && colorOf(revision);
    if (!color) return object;
    let copy = framed.get(object) as T | undefined;
    if (!copy) {
      const line: Outline = {
        color,
        widthPt: frameWidth,
        ...(removesText(revision) && { dashStyle: 'dash' }),
      };
      const isPicture = 'dataUri' in object && object.dataUri !== '';
      copy = { ...object, ...(isPicture ? { outline: line } : { paint: { ...object.paint, line } }) };
      framed.set(object, copy);
    }
    return copy;
  };
}
