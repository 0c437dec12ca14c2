// Which project and chat the pane shows, and the ways to others.
import {
  Button,
  Input,
  Menu,
  MenuDivider,
  MenuItem,
  MenuItemRadio,
  MenuList,
  MenuPopover,
  MenuTrigger,
} from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import { IPC } from '#shared/channels.ts';
import type { ChatSummary, ListedChat } from '#shared/projects.ts';
import { tr } from '#types/tr.ts';
import type { Talk } from './talk.ts';

export function ChatHead({ talk }: { readonly talk: Talk }) {
  const run = (work: Promise<unknown>) => void work.catch(talk.window.showError);
  const { chat, projects } = useStore(talk);
  const project = projects?.find(({ id }) => id === chat?.workspaceId);
  return (
    <header className="chat-head">
      <ProjectMenu talk={talk} run={run} />
      <ChatMenu talk={talk} run={run} />
      <span className="chat-space" />
      {project && (
        <Button
          size="small"
          appearance="subtle"
          icon={<Icon name="FolderOpen" />}
          aria-label={tr('Files')}
          title={tr('Files')}
          onClick={() => talk.window.files.toggle(project)}
        />
      )}
      <Button
        size="small"
        appearance="subtle"
        icon={<Icon name="Add" />}
        aria-label={tr('New Chat')}
        title={tr('New Chat')}
        onClick={() => run(talk.newChat())}
      />
      <Button
        size="small"
        appearance="subtle"
        icon={<Icon name="Dismiss" />}
        aria-label={tr('Close {name}', { name: tr('Chat') })}
        onClick={talk.window.close}
      />
    </header>
  );
}

interface Part {
  readonly talk: Talk;
  readonly run: (work: Promise<unknown>) => void;
}

const mostProjects = 12;

function ProjectMenu({ talk, run }: Part) {
  const { projects = [], chat } = useStore(talk);
  const shown = projects.find(({ id }) => id === chat?.workspaceId);
  const recent = projects.toSorted((one, other) => other.updatedAt - one.updatedAt).slice(0, mostProjects);
  const rename = async () => {
    const name = await talk.window.askText({
      message: tr('What is the project called?'),
      text: shown!.name,
      buttons: [tr('Rename'), tr('Cancel')],
    });
    if (name) await kestro().request(IPC.renameProject, { workspaceId: shown!.id, name });
  };
  const remove = async () => {
    const answer = await talk.window.ask({
      message: tr('Remove “{name}” from the list?', { name: shown!.name }),
      detail: tr('Its chats are deleted. The folder and its files stay.'),
      buttons: [tr('Remove'), tr('Cancel')],
    });
    if (answer === 0) await kestro().request(IPC.removeProject, { workspaceId: shown!.id });
  };
  return (
    <Menu checkedValues={{ project: shown ? [shown.id] : [] }} hasCheckmarks>
      <MenuTrigger disableButtonEnhancement>
        <Button size="small" appearance="subtle" className="chat-name" icon={<Icon name="Folder" />}>
          {shown?.name ?? tr('Project')}
        </Button>
      </MenuTrigger>
      <MenuPopover>
        <MenuList>
          {recent.map(({ id, name, missing }) => (
            <MenuItemRadio key={id} name="project" value={id} onClick={() => run(talk.newChat(id))}>
              {missing ? tr('{name} (folder not found)', { name }) : name}
            </MenuItemRadio>
          ))}
          {recent.length > 0 && <MenuDivider />}
          <MenuItem onClick={() => run(talk.createProject())}>{tr('New Project…')}</MenuItem>
          <MenuItem onClick={() => run(talk.addFolder())}>{tr('Add Folder…')}</MenuItem>
          {shown && <MenuDivider />}
          {shown && <MenuItem onClick={() => run(rename())}>{tr('Rename…')}</MenuItem>}
          {shown?.missing && (
            <MenuItem onClick={() => run(kestro().request(IPC.locateProject, { workspaceId: shown.id }))}>
              {tr('Locate…')}
            </MenuItem>
          )}
          {shown && <MenuItem onClick={() => run(remove())}>{tr('Remove from List…')}</MenuItem>}
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}

/** The chats of all projects, by what is typed or by their age. */
function ChatMenu({ talk, run }: Part) {
  const { chat, projects } = useStore(talk);
  const [isOpen, setOpen] = useState(false);
  const [query, setQuery] = useState('');
  const [isArchive, setArchive] = useState(false);
  const [found, setFound] = useState<readonly ListedChat[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list follows changes of chats
  useEffect(() => {
    if (!isOpen) return;
    let isLate = false;
    const asked = isArchive
      ? kestro().request(IPC.archivedChats, undefined)
      : kestro()
          .request(IPC.findChats, { query })
          .then(({ entries }) => entries);
    run(asked.then(entries => !isLate && setFound(entries)));
    return () => {
      isLate = true;
    };
  }, [isOpen, isArchive, query, projects]);
  if (!chat) return null;
  const place = { workspaceId: chat.workspaceId, chatId: chat.id };
  const shown = found.find(entry => entry.chat.id === chat.id)?.chat;
  const rename = async () => {
    const title = await talk.window.askText({
      message: tr('What is the chat called?'),
      text: chat.title,
      buttons: [tr('Rename'), tr('Cancel')],
    });
    if (title?.trim()) await kestro().request(IPC.renameChat, { ...place, title });
  };
  const leave = async (channel: 'archive' | 'delete') => {
    const bridge = kestro();
    if (channel === 'archive') await bridge.request(IPC.archiveChat, { ...place, archived: true });
    else {
      const answer = await talk.window.ask({
        message: tr('Delete “{name}”?', { name: chat.title }),
        detail: tr('What was said is lost. Files stay as they are.'),
        buttons: [tr('Delete'), tr('Cancel')],
      });
      if (answer !== 0) return;
      await bridge.request(IPC.deleteChat, place);
    }
    await talk.newChat(place.workspaceId);
  };
  return (
    <Menu open={isOpen} onOpenChange={(_, data) => setOpen(data.open)}>
      <MenuTrigger disableButtonEnhancement>
        <Button size="small" appearance="subtle" className="chat-name">
          {chat.title}
        </Button>
      </MenuTrigger>
      <MenuPopover className="chat-list">
        <Input
          size="small"
          value={query}
          placeholder={tr('Search chats')}
          aria-label={tr('Search chats')}
          onChange={(_, { value }) => setQuery(value)}
        />
        <MenuList>
          {found.slice(0, 20).map(({ workspaceId, chat: listed }) => (
            <MenuItem
              key={listed.id}
              secondaryContent={markOf(listed) ?? projects?.find(({ id }) => id === workspaceId)?.name}
              onClick={() => run(talk.open({ workspaceId, chatId: listed.id }))}
            >
              {listed.title}
            </MenuItem>
          ))}
          {isArchive && found.length === 0 && <MenuItem disabled>{tr('No chat is archived')}</MenuItem>}
          <MenuItem persistOnClick onClick={() => setArchive(!isArchive)}>
            {isArchive ? tr('Show Chats') : tr('Show Archived Chats')}
          </MenuItem>
          <MenuDivider />
          <MenuItem onClick={() => run(rename())}>{tr('Rename…')}</MenuItem>
          <MenuItem
            onClick={() => run(kestro().request(IPC.pinChat, { ...place, pinned: shown?.pin === undefined }))}
          >
            {shown?.pin === undefined ? tr('Pin') : tr('Unpin')}
          </MenuItem>
          {shown?.archivedAt === undefined ? (
            <MenuItem onClick={() => run(leave('archive'))}>{tr('Archive')}</MenuItem>
          ) : (
            <MenuItem onClick={() => run(kestro().request(IPC.archiveChat, { ...place, archived: false }))}>
              {tr('Unarchive')}
            </MenuItem>
          )}
          <MenuItem onClick={() => run(leave('delete'))}>{tr('Delete…')}</MenuItem>
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}

/** What asks for the person first. */
function markOf({ needsApproval, queued, running, interrupted, unread }: ChatSummary): string | undefined {
  if (needsApproval) return tr('asks you');
  if (queued) return tr('waits');
  if (running) return tr('works');
  if (interrupted) return tr('cut off');
  return unread ? tr('new') : undefined;
}
