// The last steps of a document that goes to another window: its new editor can take them back by showing what was before.
import { kestro } from '#bridge/kestro.ts';
import type { QuestionOf } from '#shared/channels/channel.ts';
import type { IPC } from '#shared/channels.ts';
import { undoBudget } from '#types/undo-budget.ts';
import type { ReadyTab } from './tabs.ts';

type Steps = NonNullable<QuestionOf<typeof IPC.moveDocument>['steps']>;

/** So long the tab waits for them. */
const longestMs = 500;

/** As many as there is time and memory for; nothing where the person did nothing in this window. */
export async function lastSteps({ view, document: { docId } }: ReadyTab): Promise<Steps | undefined> {
  const end = performance.now() + longestMs;
  const steps: Steps[number][] = [];
  let room = undoBudget().word.bytes;
  while (performance.now() < end) {
    const earlier = await view.earlier?.(steps.length);
    if (!earlier) return steps.length > 0 ? steps : undefined;
    const { step: name, ...content } = earlier;
    room -= (content.bytes ?? content.file?.rest)?.length ?? 0;
    if (room < 0) break;
    steps.push({ name, before: await kestro().copyOf({ docId, ...content }) });
  }
  return steps;
}
