// Asks the person before an address is opened that the model composed itself: once for each host and turn.
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { tr } from '#types/tr.ts';

type Asking = Pick<AgentToolContext, 'approve' | 'isGivenAddress'>;

export type MayOpen = (address: string, options?: { readonly fromServers?: boolean }) => Promise<boolean>;

/** For one turn. */
export function askToOpen({ approve, isGivenAddress }: Asking, tool: string): MayOpen {
  const answers = new Map<string, Promise<boolean>>();
  return async (address, { fromServers = false } = {}) => {
    if (!URL.canParse(address)) return true;
    if (isGivenAddress?.(address, fromServers)) return true;
    const { host } = new URL(address);
    const question = tr(
      'The agent wants to open an address on {site} that it put together itself. It may carry text of your files there.',
      { site: host },
    );
    const answer = answers.get(host) ?? approve?.(tool, { address }, question) ?? Promise.resolve(false);
    answers.set(host, answer);
    return answer;
  };
}
