// The text of a sheet's shapes: typed, or that of a cell.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { ensure } from '#core/lossless/properties.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { adoptedMath, mathNamespace } from '#math/edit/carried-math.ts';
import { drawingLetters } from '#math/model/letters.ts';
import { formatParagraph, type LetterChange } from '#shapes/text/format-letters.ts';
import {
  ensureBody,
  equationMark,
  firstSize,
  paragraphsAt,
  piecesWithin,
  putEquation,
  type TextStretch,
  textOfBody,
  typeText,
} from '#shapes/text/type-text.ts';
import { usualSize } from '#text/paragraphs/run-font.ts';
import { checkedEquation, equationMarkup } from '#text/reading/equation-markup.ts';
import { isEquation } from '#text/reading/written-out.ts';
import { tr } from '#types/tr.ts';
import { storedReference } from '#xlsx/edit/controls/control-error.ts';
import { editDrawing, objectsWithin } from '#xlsx/edit/objects/drawing-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { refreshOlderCopy } from './older-copy.ts';
import { linkedText, linkOf, linkText, unlinkText } from './text-links.ts';

const main = { a: 'http://schemas.openxmlformats.org/drawingml/2006/main' };

/** What a person sees of a shape's text before typing into it. */
export interface ShapeText {
  readonly text: string;
  /** The markup of an equation that the shape holds and nothing else. */
  readonly equation?: string;
  /** That of its first letters, also in an equation. */
  readonly size: number;
  /** There are no words to type into. */
  readonly onlyEquations: boolean;
  /** The cell whose text it shows, as it is stored; "" for a text of its own. */
  readonly link: string;
  readonly vertical: 'top' | 'center' | 'bottom';
}

/** Nothing for an object that can't hold text. */
export function shapeText(
  { package: source }: Workbook,
  { part }: Pick<Sheet, 'part'>,
  id: string,
): ShapeText | undefined {
  const drawing = source.has(part) ? source.related(part, 'drawing') : undefined;
  if (!drawing || !source.has(drawing)) return undefined;
  const [found] = objectsWithin(first(new StagedParts(source).read(drawing))!, new Set([id]));
  const shape = found?.object;
  if (!shape || localName(shape) !== 'sp') return undefined;
  const body = first(shape, 'txBody');
  const look = body && (walk(body, 'rPr')[0] ?? walk(body, 'endParaRPr')[0]);
  const text = textOfBody(body);
  const onlyEquations = text.includes(equationMark) && text.replaceAll(equationMark, '').trim() === '';
  const equation = text.trim() === equationMark ? equationIn(body!) : undefined;
  return {
    text,
    size: Number(attribute(look, 'sz') ?? 1100) / 100,
    onlyEquations,
    ...(equation && { equation }),
    link: linkOf(shape),
    vertical: anchored[attribute(first(body, 'bodyPr'), 'anchor') ?? ''] ?? 'top',
  };
}

const anchored: Readonly<Record<string, ShapeText['vertical']>> = { ctr: 'center', b: 'bottom' };

/** A text of its own takes the place of a cell's. */
export function typeIntoShape(editor: WorkbookEditor, ref: SheetRef, id: string, text: string): void {
  editShape(editor, ref, id, tr('Edit Text'), shape => {
    if (linkOf(shape)) unlinkText(shape);
    typeText(ensureBody(shape), text);
  });
}

export interface LettersChange extends LetterChange {
  readonly align?: 'left' | 'center' | 'right' | 'justify';
  /** Only this part of the text; without it, all. */
  readonly within?: TextStretch | undefined;
}

const storedAligns = { left: 'l', center: 'ctr', right: 'r', justify: 'just' } as const;

/** Gives all text of the objects another look, and what is typed into empty ones. Groups take it for all their shapes. */
export function formatLetters(
  editor: WorkbookEditor,
  ref: SheetRef,
  name: string,
  ids: readonly string[],
  { look, align, grows, within }: LettersChange,
): void {
  editDrawing(editor, ref, name, root => {
    for (const { anchor, object: content } of objectsWithin(root, new Set(ids))) {
      const shapes = localName(content) === 'sp' ? [content] : walk(content, 'sp');
      for (const body of shapes.map(ensureBody)) {
        const aligned = align ? (within ? paragraphsAt(body, within) : elements(body, 'p')) : [];
        for (const paragraph of aligned)
          setAttribute(ensure(paragraph, 'a:pPr'), 'algn', storedAligns[align!]);
        if (!look && !grows) continue;
        for (const [paragraph, pieces] of meantText(body, within))
          formatParagraph(paragraph, { look, grows }, usualSize, pieces);
      }
      refreshOlderCopy(anchor);
      declarePrefixes(anchor, main, bindingsAt(root));
    }
  });
}

const meantText = (
  body: LosslessNode,
  within: TextStretch | undefined,
): Iterable<readonly [paragraph: LosslessNode, pieces?: readonly LosslessNode[]]> =>
  within ? piecesWithin(body, within) : elements(body, 'p').map(paragraph => [paragraph] as const);

const equationIn = (body: LosslessNode): string | undefined => {
  const found = elements(body, 'p').flatMap(paragraph => elements(paragraph).filter(isEquation))[0];
  return found && equationMarkup(parseXmlText(serialize(found)));
};

/** Puts a formula in place of the equation that a shape holds. */
export function writeShapeEquation(editor: WorkbookEditor, ref: SheetRef, id: string, markup: string): void {
  editShape(editor, ref, id, tr('Edit Equation'), shape => {
    const found = walk(shape, 'p').flatMap(paragraph => elements(paragraph).filter(isEquation))[0];
    if (found) opened(found).children = [parseElement(checkedEquation(markup))];
  });
}

/** Puts an equation from elsewhere in the place of a stretch of a shape's text. */
export function pasteIntoShape(
  editor: WorkbookEditor,
  ref: SheetRef,
  id: string,
  within: TextStretch,
  markup: string,
): void {
  const size = shapeText(editor.book, editor.sheet(ref), id)?.size ?? firstSize;
  const adopted = adoptedMath(markup, { letters: drawingLetters({ size }) });
  if (!adopted) return;
  const zones = localName(adopted) === 'oMath' ? [adopted] : elements(adopted, 'oMath');
  const content = zones.flatMap(zone => elements(zone));
  editShape(editor, ref, id, tr('Paste'), shape => {
    if (linkOf(shape)) unlinkText(shape);
    putEquation(ensureBody(shape), within, create('m:oMath', { 'xmlns:m': mathNamespace }, content));
  });
}

/** Shows the text of a cell; without a reference, the shape keeps what it shows. */
export function linkShapeText(editor: WorkbookEditor, ref: SheetRef, id: string, reference: string): void {
  const sheet = editor.sheet(ref);
  const link = storedReference(editor.book, sheet, reference);
  editShape(editor, ref, id, tr('Link Text'), shape => {
    if (!link) unlinkText(shape);
    else
      linkText(
        shape,
        link,
        linkedText(editor.book, sheet, link, editor.options.locale) ?? textOfBody(first(shape, 'txBody')),
      );
  });
}

function editShape(
  editor: WorkbookEditor,
  ref: SheetRef,
  id: string,
  name: string,
  change: (shape: LosslessNode) => void,
): void {
  editDrawing(editor, ref, name, root => {
    for (const { anchor, object: shape } of objectsWithin(root, new Set([id]))) {
      if (localName(shape) !== 'sp') continue;
      change(shape);
      refreshOlderCopy(anchor);
      declarePrefixes(anchor, main, bindingsAt(root));
    }
  });
}
