// What a cell's rule says against an entry, and what the person wants to become of it.

import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import type { Judgement } from '#pages/sheet/typing/send-entry.ts';
import { tr } from '#types/tr.ts';

/** Tells what the cell's rule says against an entry, and asks what shall become of it. */
export async function judgeEntry({ client, host }: SheetEditor, text: string): Promise<Judgement> {
  const alert = await client.run('checkEntry', text);
  if (!alert) return 'take';
  const answers: readonly (readonly [string, Judgement])[] = {
    stop: [[tr('Retry'), 'change'] as const, [tr('Cancel'), 'drop'] as const],
    warning: [[tr('No'), 'change'] as const, [tr('Yes'), 'take'] as const, [tr('Cancel'), 'drop'] as const],
    information: [[tr('OK'), 'take'] as const, [tr('Cancel'), 'drop'] as const],
  }[alert.style];
  const question = alert.style === 'warning' ? ` ${tr('Do you want to keep this entry?')}` : '';
  const chosen = await host.ask({
    message: alert.title,
    detail: `${alert.text}${question}`,
    buttons: answers.map(([name]) => name),
    isExpected: true,
  });
  return answers[chosen][1];
}
