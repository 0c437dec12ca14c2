// Small pictures of formulas, for the tiles that offer them.
import { create } from '#core/lossless/edit.ts';
import { serialize } from '#core/lossless/node.ts';
import { readFormula } from '#math/input/new-equation.ts';
import { mathPrimitives } from '#math/layout/paint-math.ts';
import { drawingLetters } from '#math/model/letters.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import { equationBox } from '#text/paragraphs/equation-box.ts';

const letterSize = 13;
/** Narrow formulas are no larger than wide ones. */
const leastWidth = 112;
/** Sharp on screens with small pixels, too. */
const sharpness = 2;

const pictures = new Map<string, string>();

/** The address of a picture; made when somebody looks at it first. */
export function equationPicture(formula: string): string {
  const known = pictures.get(formula);
  if (known !== undefined) return known;
  const content = readFormula(formula, { letters: drawingLetters() });
  const markup = serialize(create('m:oMath', {}, content));
  const box = equationBox(markup, { size: letterSize, scale: 1 }, pageMeasurer());
  const picture = box ? drawn(box) : '';
  pictures.set(formula, picture);
  return picture;
}

function drawn(box: NonNullable<ReturnType<typeof equationBox>>): string {
  const canvas = document.createElement('canvas');
  const width = Math.max(leastWidth, box.width + 4);
  canvas.width = Math.ceil(width * sharpness);
  canvas.height = Math.ceil((box.ascent + box.descent + 4) * sharpness);
  const context = canvas.getContext('2d')!;
  paintScene(
    context,
    { primitives: mathPrimitives(box, (width - box.width) / 2, box.ascent + 2, '#242424') },
    sharpness,
  );
  return canvas.toDataURL();
}
