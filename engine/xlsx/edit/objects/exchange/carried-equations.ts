// Equations in shapes on their way between documents. Drawings keep them in an element of their own, Word among the runs.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { adoptedMath } from '#math/edit/carried-math.ts';
import { drawingLetters, wordLetters } from '#math/model/letters.ts';
import { isEquation, lettersIn, writeOutEquations } from '#text/reading/written-out.ts';
import { carryNamespaces, refreshOlderCopy } from '#xlsx/edit/objects/text/older-copy.ts';

const namespace = 'http://schemas.microsoft.com/office/drawing/2010/main';

/** A shape with equations without its copy for older programs; anything else as it is. */
export function newerForm(object: LosslessNode): LosslessNode {
  const choice = localName(object) === 'AlternateContent' ? first(object, 'Choice') : undefined;
  const shape = choice && elements(choice).find(each => localName(each) === 'sp');
  if (!shape || walk(shape, 'oMath').length === 0) return object;
  const copy = cloneTree(shape);
  carryNamespaces(copy, [object, choice]);
  return copy;
}

/** The other way round. The formulas of shapes in groups become text on one line. */
export function withOlderForm(object: LosslessNode): LosslessNode {
  const holder = create('holder', {}, [object]);
  if (localName(object) === 'sp') refreshOlderCopy(holder);
  else writeOutEquations(object);
  return elements(holder)[0]!;
}

/** Has the equations of a drawn shape stand in its text as Word keeps them. */
export function equationsForWord(object: LosslessNode): void {
  for (const paragraph of walk(object, 'p'))
    paragraph.children = paragraph.children.map(each => {
      if (typeof each === 'string' || !isEquation(each)) return each;
      const size = Number(attribute(lettersIn(each)[0], 'sz')) || 1800;
      const look = [create('w:sz', { 'w:val': Math.round(size / 50) })];
      return adoptedMath(serialize(elements(each)[0]!), { letters: wordLetters('w', look) }) ?? each;
    });
}

/** Has those of a shape in a Word document stand there as in drawings; `halfPoints` is the usual size of its text. */
export function equationsForDrawing(object: LosslessNode, halfPoints: number): void {
  object.children = object.children.map(each => {
    if (typeof each === 'string') return each;
    if (!/^oMath(?:Para)?$/.test(localName(each))) {
      equationsForDrawing(each, halfPoints);
      return each;
    }
    const size = (Number(attribute(walk(each, 'sz')[0], 'val')) || halfPoints) / 2;
    const equation = adoptedMath(serialize(each), { letters: drawingLetters({ size }) });
    return equation ? create('a14:m', { 'xmlns:a14': namespace }, [equation]) : each;
  });
}
