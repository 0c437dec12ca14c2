// Brings the text of a shape to a new state.
import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { followParagraphs, type Paragraph } from '#pptx/edit/animations/follow-paragraphs.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { rewrittenElement, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { patchNativeShape } from '#pptx/stored/shape-index/patch-shape.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import type { EditedLine } from './body/edited-line.ts';
import { withEquationCopy } from './body/equations.ts';
import { writeLines } from './body/write-lines.ts';
import { levelsOf } from './paragraphs/other-level.ts';
import { replaceText } from './replace/replace-text.ts';
import type { TextRun } from './replace/text-runs.ts';
import type { TextPart } from './runs/run-values.ts';
import { textPartOf } from './text-part.ts';

/**
 * Stands for the text of a shape that has no lines to read, and matches the single empty paragraph
 * that newBody makes.
 */
const emptyLine: SlideTextLine = { text: '', level: 0, runs: [] };

/** Writes a shape's paragraphs; a shape without any text gets a text body. Fails for one that can't hold text. */
export function writeShapeText(
  scope: EditScope,
  part: string,
  id: string,
  lines: readonly EditedLine[],
): void {
  // The stored lines are ignored here; writeLines still gets them as `before` to compare with.
  changeShapeText(scope, part, id, () => lines);
}

/** Writes what `change` makes of a shape's paragraphs. */
export function changeShapeText(
  scope: EditScope,
  part: string,
  id: string,
  change: (lines: readonly SlideTextLine[]) => readonly EditedLine[],
): void {
  // `change` and levelsOf see the same `before`, the lines as they were stored.
  editText(scope, part, id, (body, before, surroundings, shape) =>
    writeLines(body, before, change(before), surroundings, levelsOf(shape, before)),
  );
}

/** Puts a new text in the place of a shape's whole text. */
export function replaceShapeText(scope: EditScope, part: string, id: string, runs: readonly TextRun[]): void {
  editText(scope, part, id, (body, before, surroundings) => replaceText(body, before, runs, surroundings));
}

/**
 * The one path by which the functions above write. The shape is found in the part's text and its
 * element patched; `edit` changes the text body in place. Animations and the copy for equations
 * are then brought in line with the new paragraphs before the part is written once.
 */
function editText(
  scope: EditScope,
  part: string,
  id: string,
  edit: (
    body: LosslessNode,
    before: readonly SlideTextLine[],
    surroundings: TextPart,
    shape: SlideShape,
  ) => void,
): void {
  const text = scope.text(part);
  const owner = shapeWithId(text, scope.shapeId(part, id));
  if (owner.frame.localName !== 'sp') throw new Error(`Shape ${id} does not contain editable text`);
  const view = readShapeView(scope.parts, part, text, owner);
  const surroundings = textPartOf(scope, part);
  // Both are filled while the shape is patched below, because the body exists as a tree only
  // there.
  let [before, now]: (readonly Paragraph[])[] = [[], []];
  const next = patchNativeShape(text, owner, xml =>
    rewrittenElement(xml, shape => {
      const stored = first(shape, 'txBody');
      const body = stored ?? newBody(shape);
      // Must be read before `edit` runs, which changes these same elements.
      before = elements(body, 'p').map(readParagraph);
      // A body that was just made has no stored lines, so the view is asked only where one was
      // there.
      edit(body, (stored && view.textLines) ?? [emptyLine], surroundings, view);
      now = elements(body, 'p').map(readParagraph);
    }),
  );
  const played = followParagraphs(next, owner.id, before, now);
  // Nothing changed in the shape, so the part isn't written and no relationship is released.
  if (next === text) return;
  const written = withEquationCopy(played, owner.id);
  scope.write(part, text, written);
  // `owner` was found in the old text, so this is the fallback as it was before; it is compared
  // with the written text once that is stored.
  const copy = owner.alternate?.fallback?.xml;
  if (copy) releaseDeletedShapeRelationships(scope.parts, part, copy, written);
}

function readParagraph(paragraph: LosslessNode): Paragraph {
  // Text is gathered at any depth and joined: runs “Net ” and “sales” give “Net sales”.
  const text = walk(paragraph, 't').map(textContent).join('');
  // A paragraph that holds just an equation counts as a space, so that it isn't taken for an empty
  // one.
  const isEquation = text === '' && walk(paragraph, 'oMath').length > 0;
  return { text: isEquation ? ' ' : text, level: Number(attribute(first(paragraph, 'pPr'), 'lvl') ?? 0) };
}

function newBody(shape: LosslessNode): LosslessNode {
  const body = create('p:txBody', {}, [
    create('a:bodyPr', { rtlCol: 0, anchor: 'ctr' }),
    create('a:lstStyle'),
    create('a:p'),
  ]);
  // The body is attached before it is returned, so what `edit` later does to it lands in the
  // shape.
  setChild(shape, body);
  return body;
}
