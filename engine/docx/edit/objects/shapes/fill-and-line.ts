// What a shape or picture is filled and outlined with.
import { setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { type DrawingPlace, drawingCommand } from '#docx/edit/objects/find-drawing.ts';
import { fillOlder, outlineOlder } from '#docx/edit/objects/older/older-looks.ts';
import { effectExtentOf, settleEffects } from '#docx/edit/objects/room/turn-reserve.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { emuPerPoint } from '#types/units.ts';

/** `#` and six hexadecimal digits, or `none`. */
export const fillShape = (place: DrawingPlace, color: string): WordCommand =>
  drawingCommand(
    place,
    ({ properties, vml }) => {
      if (!properties) return;
      putFill(properties, color, /^(?:xfrm|custGeom|prstGeom)$/);
      if (vml) fillOlder(vml, color);
    },
    ({ shape }) => fillOlder(shape, color),
  );

export interface LineChange {
  readonly color?: string;
  /** In points. */
  readonly width?: number;
}

export const outlineShape = (place: DrawingPlace, change: LineChange): WordCommand =>
  drawingCommand(
    place,
    drawing => {
      const { properties, vml } = drawing;
      if (!properties) return;
      const before = effectExtentOf(properties);
      writeLine(properties, change);
      settleEffects(drawing, before);
      if (vml) outlineOlder(vml, change);
    },
    ({ shape }) => outlineOlder(shape, change),
  );

function writeLine(properties: LosslessNode, { color, width }: LineChange): void {
  let line = first(properties, 'ln');
  if (!line) {
    line = create('a:ln', { w: 9525 });
    const before = /^(?:xfrm|custGeom|prstGeom|\w+Fill)$/;
    const at = properties.children.findLastIndex(
      each => typeof each !== 'string' && before.test(localName(each)),
    );
    opened(properties).children.splice(at + 1, 0, line);
  }
  if (color !== undefined) putFill(line, color, /^$/);
  if (width !== undefined) setAttribute(line, 'w', String(Math.round(width * emuPerPoint)));
}

/** A fill stands behind the elements that `before` names. */
function putFill(holder: LosslessNode, color: string, before: RegExp): void {
  const made =
    color === 'none'
      ? create('a:noFill')
      : create('a:solidFill', {}, [create('a:srgbClr', { val: color.replace('#', '').toUpperCase() })]);
  const kept = elements(holder).filter(each => !/Fill$/.test(localName(each)));
  const at = kept.findLastIndex(each => before.test(localName(each)));
  opened(holder).children = kept.toSpliced(at + 1, 0, made);
}
