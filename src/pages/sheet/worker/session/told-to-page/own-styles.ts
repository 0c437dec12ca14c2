// The cell styles that the workbook itself defines, as far as the gallery shows them.

import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { namedStylePatch, type StyleParts } from '#xlsx/edit/cells/looks/cell-style.ts';
import { applyStylePatch } from '#xlsx/edit/cells/looks/style-patch.ts';
import { builtInStyles } from '#xlsx/edit/data/formats/cell-styles.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { followedStyle, namedStyles } from '#xlsx/read/styles/named-styles.ts';

export interface OwnStyle {
  readonly name: string;
  /** Nothing for a style that only this workbook has. */
  readonly builtinId?: number;
  readonly color?: string;
  readonly fill?: string;
  /** The color of the line below. */
  readonly line?: string;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
}

/** The name by which the gallery knows the style of a cell. */
export function styleName(book: Workbook, format: number): string {
  const { name, builtinId } = followedStyle(book, format);
  const builtIn = builtinId !== undefined && builtInStyles.find(each => each.builtinId === builtinId);
  return builtIn ? builtIn.name : name;
}

export interface DescribedStyle {
  /** As the file has it. */
  readonly name: string;
  /** All workbooks have it. */
  readonly isBuiltIn: boolean;
  readonly style: CellStyle;
  readonly includes: StyleParts;
}

/** By the name that the gallery has. */
export function describeStyle({ book }: SheetSession, name: string): DescribedStyle {
  const patch = namedStylePatch(book, name);
  const { name: own, builtinId, defines } = patch.cellStyle!;
  return {
    name: own,
    isBuiltIn: builtinId !== undefined,
    style: applyStylePatch(book.formats.style(0), patch, book.theme),
    includes: defines,
  };
}

/** Workbooks that went through many hands bring thousands: of most, the name has to do. */
const mostLooks = 100;

export const ownStyles = (book: Workbook): readonly OwnStyle[] =>
  namedStyles(book).flatMap(({ name, builtinId, hidden, style }, at): readonly OwnStyle[] => {
    if (hidden) return [];
    if (at >= mostLooks && builtinId === undefined) return [{ name }];
    const { font, fill, borders } = style;
    return [
      {
        name,
        builtinId,
        color: font.color,
        fill: fill?.kind === 'solid' ? fill.color : undefined,
        line: borders.bottom && (borders.bottom.color ?? '#000000'),
        bold: font.bold,
        italic: font.italic,
        underline: font.underline !== undefined,
      },
    ];
  });
