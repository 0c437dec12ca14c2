// The buttons of an outline, before the headings: one for each group in view, and one for each level. Lengths are device
// pixels of the window.
import type { Axis } from '#pages/sheet/worker/window/axis.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import type { Box } from '#types/scene.ts';
import {
  deepestLevel,
  type OutlineAxis,
  type OutlineGroup,
  outlineGroups,
  outlineLevels,
} from '#xlsx/edit/outline/outline-groups.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** In CSS pixels. */
const lane = 15;
/**
 * At scale 1 this leaves 4 of a lane's 15 pixels free, 2 of them before the button, so that
 * buttons of neighbouring levels don't touch.
 */
const buttonSize = 11;

export interface GroupButton {
  readonly box: Box;
  readonly text: string;
  readonly does:
    | { readonly kind: 'group'; readonly group: OutlineGroup }
    | { readonly kind: 'level'; readonly axis: OutlineAxis; readonly level: number };
}

export interface GroupSigns {
  readonly buttons: readonly GroupButton[];
  /** Beside the lines of open groups. */
  readonly brackets: readonly Box[];
}

/** The room that a sheet's outline takes before its headings; `scale` counts device pixels for a CSS pixel. */
export function outlineMargin(
  sheet: Sheet,
  scale: number,
): { readonly width: number; readonly height: number } {
  // There is one lane more than the deepest level, for the extra level button: two levels at scale
  // 1 take 45 pixels. Without levels the margin is 0, and nothing is painted there.
  const room = (axis: OutlineAxis) => {
    const deepest = shownLevels(sheet, axis);
    return deepest > 0 ? Math.round((deepest + 1) * lane * scale) : 0;
  };
  return { width: room('row'), height: room('column') };
}

/**
 * The margin and the signs both ask here, so a hidden outline takes no room and gets no buttons
 * either.
 */
const shownLevels = (sheet: Sheet, axis: OutlineAxis): number =>
  sheet.view.showOutline ? deepestLevel(outlineLevels(sheet, axis)) : 0;

/**
 * All places are worked out as if the window ran from left to right, and mirrored once at the end.
 * Places from the axis begin after the headings, so `before` is added to them.
 */
export function groupSigns(window: GridWindow, scale: number): GroupSigns {
  const { sheet } = window.look;
  const buttons: GroupButton[] = [];
  const brackets: Box[] = [];
  const size = Math.round(buttonSize * scale);
  const step = lane * scale;
  const inset = Math.round((step - size) / 2);
  const { headings, place } = window;
  const margin = place.margin ?? { width: 0, height: 0 };
  /** A box by its place along the lines, and by its level. */
  const boxAt = (axis: OutlineAxis, along: number, level: number, length = size, thickness = size): Box => {
    // Level 1 lies at the outer edge; at scale 1, level 3 begins at 2 * 15 + 2 = 32.
    const across = Math.round((level - 1) * step) + inset;
    return axis === 'row'
      ? { x: across, y: along, width: thickness, height: length }
      : { x: along, y: across, width: length, height: thickness };
  };
  for (const axis of ['row', 'column'] as const) {
    const deepest = shownLevels(sheet, axis);
    if (deepest === 0) continue;
    const lines = axis === 'row' ? window.rows : window.columns;
    const [before, room, whole] =
      axis === 'row'
        ? [headings.height, margin.height, place.height]
        : [headings.width, margin.width, place.width];
    // One button more than there are levels, which fills the extra lane of the margin.
    for (let level = 1; level <= deepest + 1; level++) {
      // Centred in the headings proper, whose size here includes the margin: headings of 50 with a
      // margin of 30 put a button of 11 at 34.5, rounded to 35. Headings smaller than the button
      // would pull it into the margin, hence the lower limit.
      const along = room + (before - room - size) / 2;
      const box = boxAt(axis, Math.round(Math.max(along, room)), level);
      buttons.push({ box, text: String(level), does: { kind: 'level', axis, level } });
    }
    for (const group of outlineGroups(sheet, axis)) {
      const sign = signPlace(lines, group, size);
      const [from, to] = [lines.placeOf(group.start), lines.endOf(group.end)];
      const end = sign === undefined ? to : Math.max(to, sign);
      // The sign may stand before or after the lines of its group, so the group is dropped only
      // when the stretch that covers both is out of view.
      if (Math.min(from, sign ?? from) > whole - before || end < lines.frozenSize) continue;
      if (!group.collapsed) {
        // A group scrolled partly under the frozen lines has its bracket cut there. If only its
        // sign is still in view, the length is held at 0 instead of turning negative.
        const start = Math.max(from, lines.frozenSize);
        const thin = Math.max(Math.round(scale), 1);
        const bracket = boxAt(axis, before + start, group.level, Math.max(to - start, 0), thin);
        // Moves the thin bracket from the button's edge to its middle, 5 pixels in for a size of
        // 11.
        const shift = Math.floor(size / 2);
        brackets.push(
          axis === 'row' ? { ...bracket, x: bracket.x + shift } : { ...bracket, y: bracket.y + shift },
        );
      }
      // A sign that is partly under the frozen lines is kept until its whole size has gone past
      // their end.
      if (sign === undefined || sign < lines.frozenSize - size) continue;
      const box = boxAt(axis, before + sign, group.level);
      buttons.push({ box, text: group.collapsed ? '+' : '−', does: { kind: 'group', group } });
    }
  }
  return {
    buttons: buttons.map(button => ({ ...button, box: window.mirrorBox(button.box) })),
    brackets: brackets.map(box => window.mirrorBox(box)),
  };
}

/** In the middle of the summary line; nothing where that is hidden or missing. */
function signPlace(axis: Axis, { summary }: OutlineGroup, size: number): number | undefined {
  if (summary < 1 || summary > axis.lines.last || axis.lines.size(summary) === 0) return undefined;
  // A line of 20 at 100 puts a button of 11 at 104.5, rounded to 105. In a line smaller than the
  // button the sign sticks out on both sides.
  return Math.round(axis.placeOf(summary) + (axis.lines.size(summary) - size) / 2);
}
