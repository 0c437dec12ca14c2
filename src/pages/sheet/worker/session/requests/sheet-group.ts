// Sheets that are edited together: what is done on the one in front happens on all of them. Typing knows them by itself.
import type { Paced } from '#core/bytes/paced.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';

/** Does it on every sheet of the group as one step of that name; a refusal on one of them leaves all as they were. */
export function runForGroup<Result>(session: SheetSession, step: string, run: () => Result): Result {
  const { front, others } = session.group;
  if (others.length === 0) return run();
  return session.editor.transact(step, () => {
    for (const id of others) session.actOn(id, run);
    return session.actOn(front, run);
  });
}

/** The same for work that may pause, within one step: it hears which sheet it is for. */
export function* workOnGroup<Result>(
  { group }: SheetSession,
  work: (sheet: number) => Paced<Result>,
): Paced<Result> {
  for (const id of group.others) yield* work(id);
  return yield* work(group.front);
}
