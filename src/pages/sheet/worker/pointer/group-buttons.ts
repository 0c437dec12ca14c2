// The buttons of the outline.
import { groupSigns } from '#pages/sheet/outline/group-signs.ts';
import { setGroupCollapsed, showOutlineLevel } from '#xlsx/edit/outline/outline-commands.ts';
import type { Tool } from './tool.ts';

/**
 * Answers in the outline zone alone. It finds the button whose box holds the pointer, and a press
 * at once either shows a level of its axis or flips the collapsed state of its group.
 */
export const groupButtons: Tool = ({ session, at, window, hit }) => {
  if (hit.zone !== 'groups') return undefined;
  const { buttons } = groupSigns(window, session.size.scale);
  // Right and bottom edges are left out, so of two boxes that touch only one matches.
  const button = buttons.find(
    ({ box }) => at.x >= box.x && at.x < box.x + box.width && at.y >= box.y && at.y < box.y + box.height,
  );
  if (!button) return undefined;
  return {
    hover: { cursor: 'pointer' },
    press: () => {
      const { editor, sheet } = session;
      const { does } = button;
      if (does.kind === 'level') showOutlineLevel(editor, sheet, does.axis, does.level);
      else setGroupCollapsed(editor, sheet, does.group, !does.group.collapsed);
      return { cursor: 'pointer' };
    },
  };
};
