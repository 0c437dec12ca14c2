// What the pointer does on the grid: the first tool that finds something to take hold of has it.

import { controlTool } from '#pages/sheet/controls/control-tool.ts';
import { chartCorner } from '#pages/sheet/objects/charts/chart-corner.ts';
import { chartFieldsTool } from '#pages/sheet/pivots/chart-fields-tool.ts';
import { pivotButtonsTool } from '#pages/sheet/pivots/pivot-buttons-tool.ts';
import { pivotFieldsTool } from '#pages/sheet/pivots/pivot-fields-tool.ts';
import { pivotValuesTool } from '#pages/sheet/pivots/pivot-values-tool.ts';
import { slicerTool } from '#pages/sheet/slicers/slicer-tool.ts';
import { timelineTool } from '#pages/sheet/slicers/timeline-tool.ts';
import { tableCorner } from '#pages/sheet/tables/table-corner.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { cellButtons, followedLinks, openedCells, pickedCells, selectedCells } from './cells.ts';
import { chartSheet } from './chart-sheet.ts';
import { cellCheckboxes } from './checkboxes.ts';
import { fillHandle } from './fill-handle.ts';
import { groupButtons } from './group-buttons.ts';
import { lineEdges } from './line-edges.ts';
import { pageBreaks } from './page-breaks.ts';
import { pageHeaders } from './page-headers.ts';
import { selectionFrame } from './selection-frame.ts';
import { sheetObjects } from './sheet-objects.ts';
import { splitBars } from './split-bars.ts';
import { type Drag, isDrag, type PointerAnswer, type PointerAt, type Tool } from './tool.ts';

/**
 * Hands each pointer event to the drag in progress or, without one, to the tools. These are asked
 * in the order of this list and the first answer wins, so where two things overlap, their places
 * here decide which is taken. A press may start a drag, which then gets all moves until up ends it
 * or cancel drops it.
 */
const tools: readonly Tool[] = [
  chartSheet,
  pickedCells,
  groupButtons,
  splitBars,
  slicerTool,
  timelineTool,
  controlTool,
  chartFieldsTool,
  sheetObjects,
  pageHeaders,
  pageBreaks,
  lineEdges,
  chartCorner,
  fillHandle,
  tableCorner,
  cellButtons,
  pivotButtonsTool,
  pivotFieldsTool,
  cellCheckboxes,
  selectionFrame,
  pivotValuesTool,
  openedCells,
  followedLinks,
  selectedCells,
];

export class Pointer {
  readonly #session: SheetSession;
  #drag: Drag | undefined;

  constructor(session: SheetSession) {
    this.#session = session;
  }

  down(at: PointerAt): PointerAnswer {
    const pressed = this.#grasp(at)?.press();
    if (!pressed) return { cursor: 'default' };
    // A plain answer is complete with the press: no drag is kept, and the next move asks the tools
    // again.
    if (!isDrag(pressed)) return pressed;
    this.#drag = pressed;
    // The drag gets its first move at the place of the press, so its tip or target shows before
    // the pointer goes anywhere.
    const answer = this.move(at);
    // The button that opens a menu drags nothing, and nobody tells when it is let go.
    if (at.menu) this.#drag = undefined;
    return answer;
  }

  move(at: PointerAt): PointerAnswer {
    const drag = this.#drag;
    // The answer of the move is spread last, so a cursor in it, such as 'copy' with Ctrl, replaces
    // that of the drag.
    if (drag) return { cursor: drag.cursor, ...drag.move(at, this.#session.window()) };
    return this.#grasp(at)?.hover ?? { cursor: 'default' };
  }

  /** Settles when what was dragged is done. */
  up(): unknown {
    const drag = this.#drag;
    // Cleared before the end runs, since that may take a while: moves in the meantime find no drag
    // and only hover.
    this.#drag = undefined;
    return drag?.end?.();
  }

  /**
   * Leaves out the drag's end, where many drags write their result. The target is cleared here for
   * all of them, whether or not they have a cancel of their own.
   */
  cancel(): void {
    this.#drag?.cancel?.();
    this.#drag = undefined;
    this.#session.target = undefined;
    this.#session.options.changed();
  }

  #grasp(at: PointerAt) {
    const session = this.#session;
    const window = session.window();
    // One hit test serves all tools, made with the window as it is at this event.
    const site = { session, at, window, hit: window.hit(at.x, at.y) };
    for (const tool of tools) {
      const grasp = tool(site);
      if (grasp) return grasp;
    }
    return undefined;
  }
}
