// Headers and footers of pages: a click on one of their parts opens it for typing.
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import {
  type HeaderKind,
  namedFields,
  type Section,
  splitHeaderFooter,
  variantOf,
} from '#xlsx/print/headers/header-codes.ts';
import { headerSections, headerSides } from '#xlsx/print/headers/place-headers.ts';
import { pageNumberAt } from '#xlsx/print/page-grid.ts';
import type { HeaderPlace, Tool } from './tool.ts';

/**
 * Over the paper, finds the page under the pointer, then which third of its header or footer was
 * hit. The press starts no drag: it answers at once with the name, section, text and box for
 * editing. The search goes from device pixels to points of the page, and the box goes back by the
 * same unit.
 */
export const pageHeaders: Tool = ({ window, at, hit }) => {
  const header = hit.zone === 'paper' ? headerAt(window, at.x, at.y) : undefined;
  if (!header) return undefined;
  return { hover: { cursor: 'text' }, press: () => ({ cursor: 'text', header }) };
};

function headerAt(window: GridWindow, x: number, y: number): HeaderPlace | undefined {
  const { pages, headings } = window;
  if (!pages) return undefined;
  const { grid, unit, rows, columns } = pages;
  const { setup } = grid.plan;
  const { paper, margins, headerFooter } = setup;
  const row = rows.pageAt(y - headings.height);
  const column = columns.pageAt(window.mirror(x) - headings.width);
  // From here on in points of the page.
  const { x: left, y: top } = window.mirrorBox({
    x: headings.width + columns.startOf(column),
    y: headings.height + rows.startOf(row),
    width: paper.width * unit,
    height: paper.height * unit,
  });
  const at = { x: (x - left) / unit, y: (y - top) / unit };
  const sides = headerSides(setup);
  const width = (sides.right - sides.left) / 3;
  // With sides at 50 and 500 each section is 150 wide, so x = 210 gives index 1. Beyond the sides
  // the index finds no section, and the answer is undefined.
  const section: Section | undefined = headerSections[Math.floor((at.x - sides.left) / width)];
  const kind: HeaderKind | undefined =
    at.y >= 0 && at.y < margins.top
      ? 'Header'
      : at.y > paper.height - margins.bottom && at.y <= paper.height
        ? 'Footer'
        : undefined;
  if (!section || !kind) return undefined;
  // Counted from 0, so index 0 is the first page, while the number given to variantOf starts at
  // firstPageNumber, or at 1 without one.
  const index = pageNumberAt(grid, row, column);
  const name =
    `${variantOf(headerFooter, (setup.firstPageNumber ?? 1) + index, index === 0)}${kind}` as const;
  // A margin of 54 gives a height of 48; a small one of 20 still gives 18.
  const height = Math.max((kind === 'Header' ? margins.top : margins.bottom) - 6, 18);
  return {
    name,
    section,
    text: namedFields(splitHeaderFooter(headerFooter[name])[section]),
    box: {
      x: left + (sides.left + width * headerSections.indexOf(section)) * unit,
      y: top + (kind === 'Header' ? 3 : paper.height - height - 3) * unit,
      width: width * unit,
      height: height * unit,
    },
  };
}
