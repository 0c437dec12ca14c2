// What shows on the pages of places that are to be filled: grey fields, and the edges of content controls.
import {
  type ControlInfo,
  controlInfo,
  controlWithCaret,
  inlineControls,
} from '#docx/edit/forms/controls.ts';
import { formFields } from '#docx/edit/forms/form-fields.ts';
import { protectionOf, shadesForms } from '#docx/edit/review/protection/protection.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { boxesAt, selectionBoxes } from '#docx/layout/places/text-places.ts';
import type { PageMark } from '#pages/word/pages/page-view.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import type { Box } from '#types/scene.ts';
import { stopsIn } from './form-stops.ts';

const fieldColor = '#dcdcdc';
const edgeColor = '#6c8ebf';
const edgeWidth = 0.75;
/** How far the ends of a tag reach around the text. */
const tagWidth = 3;

interface Stretch {
  readonly paragraph: number;
  readonly start: number;
  readonly end: number;
}

/** What a field or control covers on a page, a box for each line. */
export function boxesOf(view: WordRooms, page: number, { paragraph, start, end }: Stretch): readonly Box[] {
  const { document } = view.session;
  const { pages } = view.pages;
  const source = { part: document.story.part, address: document.paragraph(paragraph)!.id };
  return start < end
    ? selectionBoxes(pages, page, source, start, end)
    : boxesAt(pages, page, { paragraph: source, offset: start });
}

/** Grey behind all form fields, so that whoever fills the form sees where; lines at the ends of tagged controls. */
export function formMarks(view: FormView, page: number): readonly PageMark[] {
  const { document } = view.session;
  const isForm = protectionOf(document.model) === 'forms';
  const isGrey = view.fieldShading !== 'never' && shadesForms(document.model);
  const lines = pageLines(view.pages.pages.page(page));
  const addresses = new Set(
    lines.flatMap(({ placed: { paragraph } }) =>
      paragraph.source.part === document.story.part ? [paragraph.source.address] : [],
    ),
  );
  const marks = [...addresses].flatMap(address => {
    const paragraph = document.indexOf(address);
    if (paragraph === undefined) return [];
    const { node } = document.paragraph(paragraph)!;
    const fields = isGrey ? formFields(node) : [];
    const tagged = inlineControls(node).filter(({ control }) => controlInfo(control)?.appearance === 'tags');
    const boxes = (stretch: Omit<Stretch, 'paragraph'>) => boxesOf(view, page, { paragraph, ...stretch });
    const lists = isForm ? stopsIn(document, paragraph).filter(({ kind }) => kind === 'list') : [];
    return [
      ...fields.flatMap(boxes).map(box => ({ ...box, color: fieldColor })),
      ...lists.flatMap(list => arrowMarks(boxes(list).at(-1))),
      ...tagged.flatMap(control => tagMarks(boxes(control))),
    ];
  });
  return [...marks, ...frameMarks(view, page)];
}

interface FormView extends WordRooms {
  readonly forms: { readonly isOutside: boolean };
}

export interface FramedControl {
  readonly info: ControlInfo;
  /** What it covers on the page, a box for each line. */
  readonly boxes: readonly Box[];
}

/** The control that the caret stands in, unless it is to be seen otherwise. */
export function framedControl(view: FormView, page: number): FramedControl | undefined {
  const { document } = view.session;
  const { focus } = view.selection;
  const found = view.forms.isOutside ? undefined : controlWithCaret(document, focus);
  if (found?.info.appearance !== 'boundingBox') return undefined;
  if (found.inline !== undefined) return { info: found.info, boxes: boxesOf(view, page, found) };
  const isInside = (paragraph: number) => document.pathOf(paragraph).includes(found.control);
  let [first, last] = [found.paragraph, found.paragraph];
  while (first > 0 && isInside(first - 1)) first--;
  while (last + 1 < document.paragraphCount && isInside(last + 1)) last++;
  const paragraphs = Array.from({ length: last - first + 1 }, (_, at) => first + at);
  const boxes = paragraphs.flatMap(paragraph =>
    boxesOf(view, page, { paragraph, start: 0, end: Number.POSITIVE_INFINITY }),
  );
  return { info: found.info, boxes: boxes.length > 0 ? [boxAround(boxes)] : [] };
}

function boxAround(boxes: readonly Box[]): Box {
  const x = Math.min(...boxes.map(box => box.x));
  const y = Math.min(...boxes.map(box => box.y));
  const right = Math.max(...boxes.map(box => box.x + box.width));
  const bottom = Math.max(...boxes.map(box => box.y + box.height));
  return { x, y, width: right - x, height: bottom - y };
}

/** A line around it, open where the text goes on to another line. */
function frameMarks(view: FormView, page: number): readonly PageMark[] {
  const { boxes = [] } = framedControl(view, page) ?? {};
  return boxes.flatMap(({ x, y, width, height }, at) => [
    edge({ x, y, width, height: edgeWidth }),
    edge({ x, y: y + height - edgeWidth, width, height: edgeWidth }),
    ...(at === 0 ? [edge({ x: x - edgeWidth, y, width: edgeWidth, height })] : []),
    ...(at === boxes.length - 1 ? [edge({ x: x + width, y, width: edgeWidth, height })] : []),
  ]);
}

/** An arrow behind a list tells that there is something to choose. */
function arrowMarks(box: Box | undefined): readonly PageMark[] {
  if (!box) return [];
  const [x, y] = [box.x + box.width + 1.5, box.y + box.height / 2 - 1.5];
  return [0, 1, 2, 3].map(row =>
    edge({ x: x + row * 0.75, y: y + row * 0.75, width: 5.25 - row * 1.5, height: 0.75 }),
  );
}

/** A bracket at either end. */
function tagMarks(boxes: readonly Box[]): readonly PageMark[] {
  const [first, last] = [boxes[0], boxes.at(-1)];
  if (!first || !last) return [];
  const bracket = ({ y, height }: Box, x: number, to: number) => [
    edge({ x, y, width: edgeWidth, height }),
    edge({ x: to, y, width: tagWidth, height: edgeWidth }),
    edge({ x: to, y: y + height - edgeWidth, width: tagWidth, height: edgeWidth }),
  ];
  const end = last.x + last.width;
  return [...bracket(first, first.x - edgeWidth, first.x), ...bracket(last, end, end - tagWidth)];
}

const edge = (box: Box): PageMark => ({ ...box, color: edgeColor });
