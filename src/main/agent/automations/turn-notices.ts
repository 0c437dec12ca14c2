// Tells the person, who may be elsewhere, that an agent is done or needs them.

import { chatKey } from '#main/projects/list/records.ts';
import type { WorkspaceManager } from '#main/projects/list/workspace-manager.ts';
import type { TurnOutcome } from '#shared/agent/projects.ts';
import type { ChatPlace } from '#shared/chat/events.ts';
import type { Notices } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';

export interface NoticeHost {
  readonly notices: Notices;
  /** Whether the person looks at the application right now. */
  readonly isWatched: () => boolean;
  /** Brings up a window with that chat. */
  readonly focusChat: (place: ChatPlace) => Promise<void>;
}

export class TurnNotices {
  readonly #workspaces: WorkspaceManager;
  readonly #host: NoticeHost;

  constructor(workspaces: WorkspaceManager, host: NoticeHost) {
    this.#workspaces = workspaces;
    this.#host = host;
  }

  ended(place: ChatPlace, outcome: TurnOutcome): void {
    // Who stopped it knows.
    if (outcome === 'stopped') return;
    this.#notify(place, name =>
      outcome === 'done' ? tr('Done · {name}', { name }) : tr('Agent ran into a problem · {name}', { name }),
    );
  }

  /** It waits for an answer. */
  asks(place: ChatPlace): void {
    this.#notify(place, name => tr('Agent has a question · {name}', { name }));
  }

  #notify(place: ChatPlace, titleOf: (project: string) => string): void {
    if (this.#host.isWatched()) return;
    const project = this.#workspaces.list().find(({ id }) => id === place.workspaceId);
    const chat = project?.chats.find(({ id }) => id === place.chatId);
    if (!project || !chat) return;
    void this.#host.notices
      .show({ title: titleOf(project.name), body: chat.title })
      .then(isClicked => (isClicked ? this.#host.focusChat(place) : undefined))
      .catch(error => console.warn(`[notices] ${chatKey(place.workspaceId, place.chatId)}:`, error.message));
  }
}
