// How the transcript of a turn begins and ends, beyond what its engine writes.
import type { SeenStates } from '#main/agent/history/seen-files.ts';
import type {
  ApprovalItem,
  ChatItem,
  FileChange,
  ResultItem,
  ToolItem,
  UserItem,
} from '#shared/chat/items.ts';

export interface TurnEnd {
  /** The turn never ran. */
  readonly unstarted?: boolean;
  readonly at: number;
  readonly durationMs: number;
  readonly turn?: string;
  readonly changes: readonly FileChange[];
  readonly seen?: SeenStates;
  readonly stopped?: boolean;
  readonly interrupted?: boolean;
}

/** The items that close a turn, however it ended: none when it never ran. */
export function closingItems(items: readonly ChatItem[], end: TurnEnd): readonly ChatItem[] {
  if (end.unstarted) return [];
  const cutOff = items
    .filter((item): item is ToolItem => item.type === 'tool' && item.status === 'running')
    .map((item): ToolItem => ({ ...item, status: 'interrupted', result: item.result ?? 'Interrupted.' }));
  const result: ResultItem = {
    id: `result-${end.at}`,
    type: 'result',
    durationMs: end.durationMs,
    ...(end.turn && { turn: end.turn }),
    changes: end.changes,
    ...(end.seen && Object.keys(end.seen).length > 0 && { seen: end.seen }),
    ...(end.stopped && { stopped: true }),
    ...(end.interrupted && { interrupted: true }),
  };
  return [...cutOff, result];
}

/** The documents as the model knows them from earlier turns. */
export const seenBefore = (items: readonly ChatItem[]): SeenStates | undefined =>
  items.findLast((item): item is ResultItem => item.type === 'result' && item.seen !== undefined)?.seen;

/** A model believes that its last turn's work stands, and knows nothing of a step that was cut off, unless it is told. */
export function lastTurnNote(items: readonly ChatItem[]): string | undefined {
  const at = items.findLastIndex(({ type }) => type === 'result');
  const last = items[at];
  if (last?.type !== 'result') return undefined;
  const paths = last.changes.map(({ path }) => path).join(', ');
  if (last.undone)
    return paths
      ? `(The user has undone what your last turn did to these files: ${paths}. Read them again before you rely on it.)`
      : undefined;
  const asked = items.findLastIndex(({ type }, index) => type === 'user' && index < at);
  const turn = items.slice(asked + 1, at);
  const hasFailed = turn.some(({ type, id }) => type === 'error' && !id.startsWith('server-'));
  if (!last.stopped && !last.interrupted && !hasFailed) return undefined;
  const cutOff = turn.flatMap(item =>
    item.type === 'tool' && item.status === 'interrupted' ? item.name : [],
  );
  return [
    `(${last.stopped ? 'The user stopped your last turn.' : 'Your last turn was cut off.'}`,
    ...(cutOff.length > 0 ? [`These calls had begun and did not end: ${cutOff.join(', ')}.`] : []),
    paths
      ? `It had changed these files, and they stay so: ${paths}. Read them again before you rely on them.)`
      : 'It had changed no files.)',
  ].join(' ');
}

const recapEntries = 12;
const recapText = 1500;

/** The chat so far, to stand ahead of a message that begins a new session of the model. */
export function recapOf(items: readonly ChatItem[]): string {
  if (!items.some(({ type }) => type === 'user')) return '';
  const told = items
    .filter(item => item.type === 'user' || item.type === 'assistant')
    .slice(-recapEntries)
    .map(({ type, text }) => `${type === 'user' ? 'User' : 'You'}: ${clipped(text)}`);
  return ['(Earlier in this conversation:)', ...told, "(The user's new message:)"].join('\n\n');
}

const clipped = (text: string) => (text.length > recapText ? `${text.slice(0, recapText)}…` : text);

export interface Continuation {
  /** The request goes again as it was. */
  readonly resend: boolean;
  readonly text: string;
}

/** How a chat goes on whose turn was cut off; nothing when nobody asked anything in it. */
export function continuation(items: readonly ChatItem[], hasSession: boolean): Continuation | undefined {
  const at = items.findLastIndex(({ type }) => type === 'user');
  if (at < 0) return undefined;
  const request = (items[at] as UserItem).text;
  const since = items.slice(at + 1);
  if (!hasSession || since.every(({ type }) => type === 'result' || type === 'error'))
    return { resend: true, text: request };
  const unanswered = since
    .filter((item): item is ApprovalItem => item.type === 'approval')
    .filter(({ status }) => status === 'pending' || status === 'cancelled')
    .map(({ tool, server }) => `${tool} (${server})`);
  const calls = unanswered.length
    ? ` These tool calls were waiting for the user's approval and did not run: ${unanswered.join(', ')}. Call them again if they are still needed; the user will be asked again.`
    : '';
  return {
    resend: false,
    text: `You were interrupted while working on this request: "${request}".${calls} Continue where you left off.`,
  };
}
