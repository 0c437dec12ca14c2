// The search for a goal, as the worker carries it out.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type Sought, seekGoal as seek } from '#xlsx/edit/data/what-if/goal-seek.ts';
import { type Position, positionIn } from '#xlsx/model/address.ts';

/** Changes nothing: what was found is entered when the person agrees. */
function seekGoal(
  { editor, sheet }: SheetSession,
  formula: string,
  wanted: number,
  changing: string,
): Sought {
  return seek(editor, sheet, cellOf(formula), wanted, cellOf(changing));
}

function cellOf(text: string): Position {
  const found = positionIn(text.trim());
  if (!found) throw new UserFacingError(tr('Enter a cell of this sheet, such as B4.'));
  return found;
}

export const whatIfActions = { seekGoal };
