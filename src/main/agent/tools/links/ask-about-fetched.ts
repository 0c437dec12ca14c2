// Asks the person before a file is written that has other programs call up an address which the model composed itself.
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { DECLINED_MESSAGE } from '#main/agent/tools/external/external-call.ts';
import { tr } from '#types/tr.ts';

type Asking = Pick<AgentToolContext, 'approve' | 'isGivenAddress'>;

/** `fetched`: addresses, and the formulas and fields that name some. Fails when the person doesn't agree. */
export async function askAboutFetched(
  { approve, isGivenAddress }: Asking,
  tool: string,
  path: string,
  fetched: readonly string[],
): Promise<void> {
  const composed = fetched.filter(each => !isGivenAddress?.(plainAddress(each), false));
  if (composed.length === 0) return;
  const question = tr(
    'The agent wants to write “{path}” so that other programs call this up when they open it. It may carry text of your files there.',
    { path },
  );
  if (!(await approve?.(tool, { calls: composed }, question))) throw new Error(DECLINED_MESSAGE);
}

/** A formula or field with a single text, and nothing that is put together with it, names just that. */
function plainAddress(fetched: string): string {
  const [, text] = /^[^"&]*"([^"]*)"[^"&{]*$/.exec(fetched) ?? [];
  return text ?? fetched;
}
