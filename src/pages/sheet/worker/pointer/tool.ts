// What a pointer may do over the grid: each tool knows one thing that can be taken hold of.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow, Hit } from '#pages/sheet/worker/window/grid-window.ts';
import type { Box } from '#types/scene.ts';
import type { Position, Range } from '#xlsx/model/address.ts';
import type { HeaderCode, Section } from '#xlsx/print/headers/header-codes.ts';
import type { SheetNote } from '#xlsx/read/notes.ts';

/** A pointer event in device pixels of the window. */
export interface PointerAt {
  readonly x: number;
  readonly y: number;
  readonly shift: boolean;
  readonly control: boolean;
  /** 2 for a double click. */
  readonly clicks: number;
  /** The right button, which opens a menu for what is selected. */
  readonly menu?: boolean;
  /** A formula is being typed where a reference may stand: cells are named, not selected. */
  readonly picks?: boolean;
}

export type Cursor =
  | 'cell'
  | 'move'
  | 'crosshair'
  | 'col-resize'
  | 'row-resize'
  | 'default'
  | 'copy'
  | 'pointer'
  | 'text'
  | 'ns-resize'
  | 'ew-resize'
  | 'nwse-resize'
  | 'nesw-resize';

/** The part of a header or footer that was clicked. */
export interface HeaderPlace {
  readonly name: HeaderCode;
  readonly section: Section;
  /** In device pixels of the window. */
  readonly box: Box;
  /** With the names of its fields. */
  readonly text: string;
}

/** What a form control that was pressed asks for. */
export interface ControlAnswer {
  /** A macro that would run. */
  readonly macro?: string;
  /** The list of a combo box opens. */
  readonly choices?: {
    readonly shapeId: string;
    readonly items: readonly string[];
    /** From 1. */
    readonly chosen: number;
    /** So many show at once. */
    readonly lines: number;
    /** The combo box in device pixels of the window. */
    readonly box: Box;
  };
}

/** What the page does next. */
export interface PointerAnswer {
  readonly cursor: Cursor;
  /** The cells that were named, for the formula. */
  readonly picked?: Range;
  /** What stands beside the pointer, such as a column's new width. */
  readonly tip?: string;
  /** What somebody wrote to the cell below. */
  readonly note?: SheetNote;
  /** A double click on a cell opens it. */
  readonly opens?: true;
  /** The header whose filter button was clicked. */
  readonly filters?: Position;
  /** Ctrl and a click ask for the link of the cell, which is the active one now. */
  readonly follows?: true;
  /** The selected object that was pressed; it may follow the pointer. */
  readonly object?: string;
  /** What is selected when it is only clicked. */
  readonly afterClick?: readonly string[];
  /** Followed when the object is only clicked: an address, or a place of the workbook behind "#". */
  readonly link?: string;
  /** Commands to choose from below the pointer. */
  readonly menu?: readonly string[];
  /** A part of a header or footer is edited in its place. */
  readonly header?: HeaderPlace;
  /** What a form control needs of the page. */
  readonly control?: ControlAnswer;
}

export interface Drag {
  readonly cursor: Cursor;
  move(at: PointerAt, window: GridWindow): Partial<PointerAnswer>;
  /** Settles when what was dragged is done. */
  end?(): unknown;
  /** The press was interrupted. */
  cancel?(): void;
}

export interface PointerSite {
  readonly session: SheetSession;
  readonly at: PointerAt;
  readonly window: GridWindow;
  readonly hit: Hit;
}

/** What lies under the pointer, as it shows before anybody presses. */
export interface Grasp {
  readonly hover: PointerAnswer;
  press(): Drag | PointerAnswer;
}

/** Nothing where the tool has no business. */
export type Tool = (site: PointerSite) => Grasp | undefined;

export const isDrag = (pressed: Drag | PointerAnswer): pressed is Drag => 'move' in pressed;

/** How far the pointer goes until a press is a drag, in pixels at 100 %. */
const leastDrag = 3;

/** The drag once the pointer has left the place where it was pressed; a mere click does nothing. */
export function onceMoved(start: PointerAt, drag: Drag): Drag {
  let isMoved = false;
  return {
    cursor: drag.cursor,
    move: (at, window) => {
      isMoved ||= Math.hypot(at.x - start.x, at.y - start.y) > leastDrag * window.place.scale;
      return isMoved ? drag.move(at, window) : {};
    },
    end: () => (isMoved ? drag.end?.() : undefined),
  };
}
