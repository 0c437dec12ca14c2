// The boxes in which notes show, as the older markup beside a worksheet keeps them.
import { rememberedPairs } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, childElements, textContent, type XmlNode } from '#core/xml/node.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { noteKey } from './notes.ts';
import { storedShell } from './sheet-shell.ts';

/** The line in which an edge lies, from 1, and how many pixels into it. */
export interface NoteEdge {
  readonly line: number;
  readonly offset: number;
}

export interface NoteShape {
  /** The note shows all the time, not only under the pointer. */
  readonly shown: boolean;
  readonly edges?: {
    readonly left: NoteEdge;
    readonly top: NoteEdge;
    readonly right: NoteEdge;
    readonly bottom: NoteEdge;
  };
  readonly fill?: string;
}

/** By the notes' cells, as `noteKey` names them; the same record as long as the package is the same. */
export const noteShapes = (source: OfficePackage, { part }: Sheet): ReadonlyMap<string, NoteShape> =>
  shapesBeside(source, part);

const shapesBeside = rememberedPairs(
  (source: OfficePackage, sheet: string): ReadonlyMap<string, NoteShape> => {
    const shapes = new Map<string, NoteShape>();
    for (const shape of childElements(olderDrawing(source, sheet)?.root)) {
      const data = child(shape, 'ClientData');
      const [row, column] = [wholeNumber(child(data, 'Row')), wholeNumber(child(data, 'Column'))];
      if (attr(data, 'ObjectType') !== 'Note' || row === undefined || column === undefined) continue;
      const edges = edgesIn(textContent(child(data, 'Anchor')));
      const [fill] = /^#[0-9a-f]{6}/i.exec(attr(shape, 'fillcolor')) ?? [];
      shapes.set(noteKey(row + 1, column + 1), {
        shown: child(data, 'Visible') !== undefined,
        ...(edges && { edges }),
        ...(fill && { fill }),
      });
    }
    return shapes;
  },
);

/** The part with the older markup beside a worksheet. */
export function olderDrawingPart(source: OfficePackage, sheet: string): string | undefined {
  if (!source.has(sheet)) return undefined;
  const id = attr(child(storedShell(source, sheet), 'legacyDrawing'), 'id');
  const link = source.relationships(sheet).find(each => each.id === id && !each.external);
  return link && source.has(link.target) ? link.target : undefined;
}

/** The older markup beside a worksheet, with its part. */
export function olderDrawing(
  source: OfficePackage,
  sheet: string,
): { readonly part: string; readonly root: XmlNode } | undefined {
  const part = olderDrawingPart(source, sheet);
  try {
    return part ? { part, root: source.xml(part) } : undefined;
  } catch {
    // Some programs write this markup as loosely as that of web pages; the notes then get usual boxes.
    return undefined;
  }
}

function wholeNumber(node: XmlNode | undefined): number | undefined {
  const text = textContent(node).trim();
  return /^\d+$/.test(text) ? Number(text) : undefined;
}

/** The edges that an anchor names; nothing for one that can't be read. */
export function edgesIn(anchor: string): NoteShape['edges'] {
  const numbers = anchor.split(',').map(each => each.trim());
  if (numbers.length !== 8 || numbers.some(each => !/^\d+$/.test(each))) return undefined;
  const edge = (at: number): NoteEdge => ({ line: Number(numbers[at]) + 1, offset: Number(numbers[at + 1]) });
  return { left: edge(0), top: edge(2), right: edge(4), bottom: edge(6) };
}
