// Floating drawings elsewhere: by hand, aligned, or in another paragraph.
import { type DrawingPlace, drawingCommand, isFloating } from '#docx/edit/objects/find-drawing.ts';
import { moveMember } from '#docx/edit/objects/groups/change-member.ts';
import { alignOlder, moveOlder } from '#docx/edit/objects/older/older-frames.ts';
import { moveOlderMember, olderMember } from '#docx/edit/objects/older/older-members.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { DrawingAlign } from './frame-changes.ts';
import { moveAlong, setPosition } from './positions.ts';

export interface MoveTarget {
  /** Points by which it moves. */
  readonly dx: number;
  readonly dy: number;
  /** Where its top left corner is then, from the page's. */
  readonly x: number;
  readonly y: number;
}

/** An offset stays what it counts from; an alignment gives way to a place on the page. */
export const moveDrawing = (place: DrawingPlace, to: MoveTarget): WordCommand =>
  drawingCommand(
    place,
    drawing => {
      if (drawing.member) moveMember(drawing, drawing.member, to.dx, to.dy);
      else if (isFloating(drawing)) {
        moveAlong(drawing, 'positionH', to.dx, to.x);
        moveAlong(drawing, 'positionV', to.dy, to.y);
      }
    },
    ({ shape }) => {
      const member = olderMember(shape, place.member);
      if (member) moveOlderMember(member, to.dx, to.dy);
      else moveOlder(shape, to);
    },
  );

/** Between the margins, or the edges of the page. */
export const alignDrawing = (
  place: DrawingPlace,
  to: DrawingAlign,
  reference: 'margin' | 'page' = 'margin',
): WordCommand =>
  drawingCommand(
    place,
    drawing => {
      if (!isFloating(drawing)) return;
      const isAcross = to === 'left' || to === 'center' || to === 'right';
      setPosition(drawing, isAcross ? 'positionH' : 'positionV', reference, to === 'middle' ? 'center' : to);
    },
    ({ shape }) => alignOlder(shape, to, reference),
  );
