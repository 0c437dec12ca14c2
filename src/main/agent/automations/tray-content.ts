// What the application's icon says while agents may work without a window: who works, and who waits for the person.

import type { ChatSummary, WorkspaceSummary } from '#shared/agent/projects.ts';
import type { ChatPlace } from '#shared/chat/events.ts';
import type { TrayContent } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';

export interface TrayHost {
  /** Brings up a window. */
  readonly bringUp: () => Promise<unknown>;
  readonly focusChat: (place: ChatPlace) => Promise<void>;
  readonly quit: () => Promise<void>;
}

/**
 * Limits the lines in the menu, not the count in the tooltip: with ten at work it says ten and
 * lists eight.
 */
const mostChats = 8;

/**
 * The first that applies wins, so a running chat that waits for approval says `asks you`. A chat
 * with nothing to tell gives `undefined` and is left out below.
 */
const stateOf = ({ needsApproval, running, queued, unread }: ChatSummary): string | undefined => {
  if (needsApproval) return tr('asks you');
  if (running || queued) return tr('works');
  return unread ? tr('new') : undefined;
};

export function trayContent(projects: readonly WorkspaceSummary[], host: TrayHost): TrayContent {
  const chats = projects.flatMap(({ id, name, chats }) =>
    chats.flatMap(chat => {
      const state = stateOf(chat);
      return state
        ? [{ place: { workspaceId: id, chatId: chat.id }, chat, label: `${name}: ${chat.title} (${state})` }]
        : [];
    }),
  );
  // A queued chat counts as at work; an unread one has a line but doesn't count.
  const working = chats.filter(({ chat }) => chat.running || chat.queued).length;
  const asks = chats.some(({ chat }) => chat.needsApproval);
  // The menu gets a plain function that returns nothing; a failure is logged here, as no caller
  // could catch it.
  const click = (work: () => Promise<unknown>) => () => void work().catch(console.error);
  const told =
    working === 0
      ? tr('The agent waits for its next task')
      : working === 1
        ? tr('One chat is at work')
        : tr('{count} chats are at work', { count: working });
  // A question goes before the count of working chats. An `undefined` item parts the groups, and
  // without chats there is just one, between open and quit.
  return {
    tooltip: asks ? tr('An agent has a question') : told,
    asks,
    open: click(host.bringUp),
    items: [
      { label: tr('Open kestro'), click: click(host.bringUp) },
      ...(chats.length > 0 ? [undefined] : []),
      ...chats
        .slice(0, mostChats)
        .map(({ place, label }) => ({ label, click: click(() => host.focusChat(place)) })),
      undefined,
      { label: tr('Quit kestro'), click: click(host.quit) },
    ],
  };
}
