// The chats of all projects, by what is typed or by their age, and what can be done with the one that is shown.
import {
  Button,
  Input,
  Menu,
  MenuDivider,
  MenuItem,
  MenuList,
  MenuPopover,
  MenuTrigger,
} from '@fluentui/react-components';
import { useEffect, useRef, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useParts } from '#pages/shared/store.ts';
import type { ChatSummary, ListedChat, WorkspaceSummary } from '#shared/agent/projects.ts';
import { IPC } from '#shared/channels.ts';
import type { ChatPlace } from '#shared/chat/events.ts';
import { tr } from '#types/tr.ts';
import type { MenuOfChat } from './project-menu.tsx';
import type { Talk } from './talk.ts';

/**
 * Shows the title of the current chat as a button whose menu finds, opens and manages chats.
 * `ChatMenu` takes the chat's place from the store and gives it to `ChatList`, which joins the
 * pinned chats of all projects with those that `useFoundChats` reads. Actions go over the bridge
 * as requests, and their promises to `run`, which the caller provides. When the projects in the
 * store change, the list is read anew from its first page.
 */
export function ChatMenu({ talk, run }: MenuOfChat) {
  const { workspaceId, chatId, title, isArchived } = useParts(talk, ({ chat }) => ({
    workspaceId: chat?.workspaceId,
    chatId: chat?.id,
    title: chat?.title,
    isArchived: chat?.archived === true,
  }));
  // An empty title still gets a menu; only a missing one doesn't. Past this line the place is
  // complete, as the requests need it.
  if (workspaceId === undefined || chatId === undefined || title === undefined) return null;
  return (
    <Menu>
      <MenuTrigger disableButtonEnhancement>
        <Button size="small" appearance="subtle" className="chat-name">
          {title}
        </Button>
      </MenuTrigger>
      <MenuPopover className="chat-list">
        <ChatList
          talk={talk}
          run={run}
          place={{ workspaceId, chatId }}
          title={title}
          isArchived={isArchived}
        />
      </MenuPopover>
    </Menu>
  );
}

interface ShownChat extends MenuOfChat {
  readonly place: ChatPlace;
  readonly title: string;
  readonly isArchived: boolean;
}

function ChatList({ talk, run, place, title, isArchived }: ShownChat) {
  const { projects } = useParts(talk, ({ projects }) => ({ projects }));
  const [query, setQuery] = useState('');
  const [isArchive, setArchive] = useState(false);
  const { found, more } = useFoundChats(talk, run, query, isArchive);
  const pinned = pinnedChats(projects);
  // It is -1 for a chat without a pin, which chooses between Pin and Unpin. Only an index above 0
  // offers to move the pin further up.
  const pin = pinned.findIndex(({ chat }) => chat.id === place.chatId);
  // Who searches is shown what fits best, and an archived chat has no pin.
  const isWhole = !query && !isArchive;
  // Pinned chats stand on top, however far down the pages they would come. Those among the found
  // are dropped, or a chat would be listed twice under the same key.
  const listed = isWhole ? [...pinned, ...found.filter(({ chat }) => chat.pin === undefined)] : found;
  // Swaps the chat with the one before it and sends the whole order. With A, B, C and `pin` 2, B
  // is written at 2 and C at 1, which gives A, C, B. Both values are read from the untouched
  // `order`, since `with` copies. It needs `pin` above 0, which the menu item checks.
  const pinFurtherUp = () => {
    const order = pinned.map(({ workspaceId, chat }) => ({ workspaceId, chatId: chat.id }));
    return kestro().request(IPC.orderPins, order.with(pin, order[pin - 1]!).with(pin - 1, order[pin]!));
  };
  const rename = async () => {
    const given = await talk.window.askText({
      message: tr('What is the chat called?'),
      text: title,
      buttons: [tr('Rename'), tr('Cancel')],
    });
    // Cancelling gives no text, and a name of spaces alone is treated the same.
    if (given?.trim()) await kestro().request(IPC.renameChat, { ...place, title: given });
  };
  // The chat is opened only after the request succeeded; a failure goes to `run` and leaves the
  // pane where it is.
  const unarchive = async () => {
    await kestro().request(IPC.archiveChat, { ...place, archived: false });
    await talk.open(place);
  };
  // Both ways end in a new chat of the same project, because the one that was shown is gone from
  // the list. If the request fails, the chat stays in view.
  const leave = async (channel: 'archive' | 'delete') => {
    const bridge = kestro();
    if (channel === 'archive') await bridge.request(IPC.archiveChat, { ...place, archived: true });
    else {
      const answer = await talk.window.ask({
        message: tr('Delete “{name}”?', { name: title }),
        detail: tr('What was said is lost. Files stay as they are.'),
        buttons: [tr('Delete'), tr('Cancel')],
      });
      // The answer is the index of the button, so all but 0, Delete, change nothing.
      if (answer !== 0) return;
      await bridge.request(IPC.deleteChat, place);
    }
    await talk.newChat(place.workspaceId);
  };
  return (
    <>
      <Input
        size="small"
        value={query}
        placeholder={tr('Search chats')}
        aria-label={tr('Search chats')}
        onChange={(_, { value }) => setQuery(value)}
      />
      <MenuList>
        <div className="chat-entries" onScroll={({ currentTarget }) => isNearEnd(currentTarget) && more?.()}>
          {listed.map(({ workspaceId, chat }) => (
            <MenuItem
              key={chat.id}
              {...(chat.pin !== undefined && { icon: <Icon name="Pin" /> })}
              secondaryContent={markOf(chat) ?? talk.project(workspaceId)?.name}
              onClick={() => run(talk.open({ workspaceId, chatId: chat.id }))}
            >
              {chat.title}
            </MenuItem>
          ))}
        </div>
        {isArchive && found.length === 0 && (
          <MenuItem disabled>{query ? tr('No archived chat fits') : tr('No chat is archived')}</MenuItem>
        )}
        <MenuItem persistOnClick onClick={() => setArchive(!isArchive)}>
          {isArchive ? tr('Show Chats') : tr('Show Archived Chats')}
        </MenuItem>
        <MenuDivider />
        <MenuItem onClick={() => run(rename())}>{tr('Rename…')}</MenuItem>
        {!isArchived && (
          <MenuItem onClick={() => run(kestro().request(IPC.pinChat, { ...place, pinned: pin < 0 }))}>
            {pin < 0 ? tr('Pin') : tr('Unpin')}
          </MenuItem>
        )}
        {pin > 0 && <MenuItem onClick={() => run(pinFurtherUp())}>{tr('Pin Further Up')}</MenuItem>}
        {isArchived ? (
          <MenuItem onClick={() => run(unarchive())}>{tr('Unarchive')}</MenuItem>
        ) : (
          <MenuItem onClick={() => run(leave('archive'))}>{tr('Archive')}</MenuItem>
        )}
        <MenuItem onClick={() => run(leave('delete'))}>{tr('Delete…')}</MenuItem>
      </MenuList>
    </>
  );
}

/** Entries that are not in sight yet. */
const isNearEnd = ({ scrollTop, clientHeight, scrollHeight }: HTMLElement) =>
  scrollTop + 2 * clientHeight > scrollHeight;

/** The chats come in pages; `more` brings the next one, where there is one. The archive comes whole. */
function useFoundChats(talk: Talk, run: MenuOfChat['run'], query: string, isArchive: boolean) {
  const { projects } = useParts(talk, ({ projects }) => ({ projects }));
  const [found, setFound] = useState<readonly ListedChat[]>([]);
  const [next, setNext] = useState<number | null>(null);
  // Counts the readings, so that an answer can tell whether it is still the latest. A ref keeps
  // the number across renders without causing one.
  const asked = useRef(0);
  const read = async (offset: number) => {
    const number = ++asked.current;
    // The archive is asked for without the query, which is applied below by `fits`.
    const { entries, nextOffset } = isArchive
      ? { entries: await kestro().request(IPC.archivedChats, undefined), nextOffset: null }
      : await kestro().request(IPC.findChats, { query, offset });
    // While someone types, an earlier search may answer after a later one. Its entries would
    // replace the right ones, so they are dropped.
    if (number !== asked.current) return;
    // Offset 0 starts a new list; later pages are added behind what is there.
    setFound(before => (offset === 0 ? entries : [...before, ...entries]));
    setNext(nextOffset);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list follows changes of chats
  useEffect(() => {
    run(read(0));
    // Raising the number makes a reading under way outdated, also when the menu closes.
    return () => void asked.current++;
  }, [isArchive, query, projects]);
  // Clearing `next` takes `more` away until the page has arrived, as scrolling fires many events
  // and each would ask for the same page. `next!` still holds the offset from this render, and
  // `more` is only given out when that isn't null.
  const more = () => {
    setNext(null);
    run(read(next!));
  };
  const names = (id: string) => projects?.find(project => project.id === id)?.name ?? '';
  return {
    found: isArchive ? found.filter(chat => fits(chat, names(chat.workspaceId), query)) : found,
    more: next === null ? undefined : more,
  };
}

/** Each word stands in the title or in the project's name. */
function fits({ chat }: ListedChat, project: string, query: string): boolean {
  // An empty query splits into one empty word, which every text includes, so all chats stay. The
  // words may be spread: 'plan acme' finds the chat 'Plan' in the project 'Acme'.
  const text = `${chat.title} ${project}`.toLocaleLowerCase();
  return query
    .toLocaleLowerCase()
    .split(/\s+/)
    .every(word => text.includes(word));
}

/** In their order. */
const pinnedChats = (projects: readonly WorkspaceSummary[] = []): readonly ListedChat[] =>
  projects
    .flatMap(({ id, chats }) => chats.map(chat => ({ workspaceId: id, chat })))
    .filter(({ chat }) => chat.pin !== undefined)
    .sort((one, other) => one.chat.pin! - other.chat.pin!);

/** What asks for the person first. */
function markOf({ needsApproval, queued, running, interrupted, unread }: ChatSummary): string | undefined {
  // The first that applies wins: a running chat that needs approval shows 'asks you', not 'works'.
  // Without a mark, the list shows the project's name instead.
  if (needsApproval) return tr('asks you');
  if (queued) return tr('waits');
  if (running) return tr('works');
  if (interrupted) return tr('cut off');
  return unread ? tr('new') : undefined;
}
