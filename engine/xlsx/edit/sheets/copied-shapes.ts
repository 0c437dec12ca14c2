// Notes, form controls and embedded objects on a copied sheet. Their shapes are numbered in blocks, each of which one sheet
// has for itself, and several parts name a shape by its number: all of them have to agree.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { shapeBlockSize, shapeBlocksIn } from '#xlsx/edit/older-shapes/shape-numbers.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

const isOldDrawing = (part: string) => /\.vml$/i.test(part);
const isDrawing = (part: string) => /\/drawings\/[^/]+\.xml$/i.test(part);

/** `copied` are the parts that were made for the copy. */
export function renumberShapes(editor: WorkbookEditor, copy: Sheet, copied: readonly string[]): void {
  const oldDrawings = copied.filter(isOldDrawing);
  if (oldDrawings.length === 0) return;
  const { package: source } = editor.book;
  const textOf = (part: string) => new TextDecoder().decode(source.partPeek(part));
  const numbers = new NewNumbers(source.partNames().filter(isOldDrawing).map(textOf).flatMap(shapeBlocksIn));
  for (const part of oldDrawings) {
    editor.replacePart(part, new TextEncoder().encode(renumberedDrawing(textOf(part), numbers)));
  }
  editSheetMarkup(editor, copy, root => {
    const shown = ['control', 'oleObject'].flatMap(name => walk(root, name));
    for (const element of shown) numbers.give(element, 'shapeId');
    return shown.length > 0;
  });
  for (const part of copied.filter(isDrawing)) editPart(editor, part, root => renumberTwins(root, numbers));
}

/** These drawings aren't always well-formed, so that they are changed as text. */
function renumberedDrawing(text: string, numbers: NewNumbers): string {
  const blocks = shapeBlocksIn(text).map(block => numbers.block(block));
  return numbers.named(text).replace(/(<o:idmap\s[^<>]*?data=")[\d,]+/, `$1${blocks.join(',')}`);
}

/** Newer programs draw the same shapes from another part, which says whose twins they are. */
function renumberTwins(root: LosslessNode, numbers: NewNumbers): boolean {
  const links = (shape: LosslessNode) => walk(shape, 'compatExt');
  const twins = walk(root, 'cNvPr').filter(shape => links(shape).length > 0);
  for (const twin of twins) {
    numbers.give(twin, 'id');
    for (const each of links(twin)) setAttribute(each, 'spid', numbers.named(attribute(each, 'spid') ?? ''));
  }
  return twins.length > 0;
}

/** The numbers that shapes get, by those that they had. */
class NewNumbers {
  readonly #blocks = new Map<number, number>();
  #last: number;

  constructor(used: readonly number[]) {
    this.#last = used.reduce((most, block) => Math.max(most, block), 0);
  }

  block(old: number): number {
    let block = this.#blocks.get(old);
    if (block === undefined) this.#blocks.set(old, (block = ++this.#last));
    return block;
  }

  of(old: number): number {
    return this.block(Math.floor(old / shapeBlockSize)) * shapeBlockSize + (old % shapeBlockSize);
  }

  /** The text with the names of all shapes in it. */
  named(text: string): string {
    return text.replace(/(_x0000_s)(\d+)/g, (_, stem: string, id: string) => stem + this.of(Number(id)));
  }

  give(element: LosslessNode, attributeName: string): void {
    const old = Number(attribute(element, attributeName));
    if (old > 0) setAttribute(element, attributeName, this.of(old));
  }
}
