// The steps of a document whose editor begins anew, such as in another window: it can go on over them by showing what is on
// their other side.
import { kestro } from '#bridge/kestro.ts';
import type { QuestionOf } from '#shared/channels/channel.ts';
import type { IPC } from '#shared/channels.ts';
import { undoBudget } from '#types/undo-budget.ts';
import type { ReadyTab } from './tabs.ts';

type Steps = NonNullable<QuestionOf<typeof IPC.moveDocument>['steps']>;

/** So long the tab waits for them. */
const longestMs = 500;

/** Those to take back, the last one first; nothing where the person did nothing in this window. */
export const lastSteps = (tab: ReadyTab): Promise<Steps | undefined> => stepsAway(tab, -1);

/** Those that were taken back, the next one to be made again first; nothing where there are none. */
export const undoneSteps = (tab: ReadyTab): Promise<Steps | undefined> => stepsAway(tab, 1);

/** As many as there is time and memory for. */
async function stepsAway({ view, document: { docId } }: ReadyTab, way: -1 | 1): Promise<Steps | undefined> {
  const end = performance.now() + longestMs;
  const steps: Steps[number][] = [];
  let room = undoBudget().word.bytes;
  while (performance.now() < end) {
    const there = await view.away?.(way * (steps.length + 1));
    if (!there) return steps.length > 0 ? steps : undefined;
    const { step: name, ...content } = there;
    room -= (content.bytes ?? content.file?.rest)?.length ?? 0;
    if (room < 0) break;
    steps.push({ name, copy: await kestro().copyOf({ docId, ...content }) });
  }
  return steps;
}
