// The drawing with a sheet's notes and controls, in the markup of shapes that is older than the file format. Both share it
// with its numbers.
import { attribute, attributeEntries, removeAttribute } from '#core/lossless/attributes.ts';
import { putChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { blocksOf, ShapeNumbers, shapeBlocksIn } from './shape-numbers.ts';

const type = 'application/vnd.openxmlformats-officedocument.vmlDrawing';

/** A new drawing without shapes, with its first block of numbers. */
const emptyDrawing = (block: number): string =>
  `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:x="urn:schemas-microsoft-com:office:excel"><o:shapelayout v:ext="edit"><o:idmap v:ext="edit" data="${block}"/></o:shapelayout></xml>`;

/** Pictures of headers and footers have a drawing of their own. */
export type OlderDrawingName = 'legacyDrawing' | 'legacyDrawingHF';

/** Changes parts together with the sheet's older drawing; call it within a step. */
export function editOlderDrawing(
  step: WorkbookStep,
  ref: SheetRef,
  change: (drawing: OlderDrawing, parts: WorkbookParts) => void,
  name: OlderDrawingName = 'legacyDrawing',
): void {
  const { part } = step.sheet(ref);
  const { package: source } = step.book;
  const known = source.has(part) ? drawingId(sheetMarkup(source.partPeekBytes(part)).root, name) : undefined;
  const link = changeParts(step, parts => {
    const drawing = new OlderDrawing(parts, part, known);
    change(drawing, parts);
    return drawing.commit();
  });
  if (link === undefined) return;
  editSheetMarkup(step, ref, root => {
    const element =
      link === null
        ? undefined
        : create(sameNamespace(root, name), { [`${relationshipsPrefix(root)}:id`]: link });
    putChild(root, name, element);
    return true;
  });
}

/** The link by which the sheet names the drawing. */
function drawingId(root: LosslessNode, name: OlderDrawingName): string | undefined {
  const attributes = attributeEntries(first(root, name)) ?? [];
  return [...attributes].find(([name]) => name.endsWith(':id'))?.[1];
}

/** It is read when somebody first asks for its root, and made where it is missing. */
export class OlderDrawing {
  readonly #parts: WorkbookParts;
  readonly #sheet: string;
  readonly #link: string | undefined;
  #open: { readonly part: string; readonly root: LosslessNode; readonly numbers: ShapeNumbers } | undefined;
  #linked: string | undefined;

  constructor(parts: WorkbookParts, sheet: string, link: string | undefined) {
    this.#parts = parts;
    this.#sheet = sheet;
    this.#link = link;
  }

  get exists(): boolean {
    return this.#open !== undefined || this.#stored !== undefined;
  }

  /** The name of its part. */
  get part(): string {
    return this.#opened().part;
  }

  get root(): LosslessNode {
    return this.#opened().root;
  }

  get numbers(): ShapeNumbers {
    return this.#opened().numbers;
  }

  /** The definition that all shapes of a kind name; it is added where the drawing lacks it. */
  ensureShapeType(id: string, markup: string): void {
    const { root } = this;
    if (elements(root).some(each => attribute(each, 'id') === id)) return;
    const made = parseElement(markup);
    for (const [name] of attributeEntries(made)) if (name.startsWith('xmlns:')) removeAttribute(made, name);
    root.children.push(made);
  }

  /** Writes it; gives the link that the sheet doesn't name yet, or null where it has to forget its drawing. */
  commit(): string | null | undefined {
    if (!this.#open) return undefined;
    const { part, root } = this.#open;
    if (!isEmpty(root)) {
      this.#parts.setText(part, serialize(root));
      return this.#linked;
    }
    const links = this.#parts.relationships(this.#sheet).filter(({ target }) => target === part);
    this.#parts.unlink(this.#sheet, new Set(links.map(({ id }) => id)));
    return null;
  }

  get #stored(): string | undefined {
    return this.#parts
      .relationships(this.#sheet)
      .find(
        ({ id, type, target }) =>
          id === this.#link && type.endsWith('/vmlDrawing') && this.#parts.has(target),
      )?.target;
  }

  #opened() {
    if (this.#open) return this.#open;
    let part = this.#stored;
    if (!part) {
      const empty = new TextEncoder().encode(emptyDrawing(this.#freeBlock()));
      part = this.#parts.add('xl/drawings/vmlDrawing1.vml', empty, type);
      this.#linked = this.#parts.relate(this.#sheet, 'vmlDrawing', part);
    }
    const root = readableRoot(this.#parts.text(part));
    this.#open = { part, root, numbers: new ShapeNumbers(root, () => this.#freeBlock()) };
    return this.#open;
  }

  /** The first number of a block of shapes that no drawing of the workbook has. */
  #freeBlock(): number {
    const drawings = this.#parts.partNames().filter(name => /\.vml$/i.test(name));
    const own = this.#open ? blocksOf(this.#open.root) : [];
    const stored = drawings.flatMap(name => shapeBlocksIn(this.#parts.text(name)));
    const used = new Set([...own, ...stored]);
    let block = 1;
    while (used.has(block)) block++;
    return block;
  }
}

/** Whether it holds neither boxes nor anything else that shows. */
const isEmpty = (root: LosslessNode): boolean =>
  elements(root).every(({ name }) => /(?:^|:)shape(?:layout|type)$/.test(name));

function readableRoot(text: string): LosslessNode {
  try {
    return lenientRoot(text);
  } catch {
    throw new UserFacingError(
      tr('The boxes of this sheet’s notes and controls are damaged, so these can’t be changed here.'),
    );
  }
}

/** Texts in boxes may hold line breaks as pages write them, which nothing closes. */
export function lenientRoot(text: string): LosslessNode {
  try {
    return parseElement(text);
  } catch (error) {
    if (!(error instanceof MalformedXmlError)) throw error;
    return parseElement(text.replace(/<br\s*>/gi, '<br/>'));
  }
}
