// The project of the chat, and the ways to others.
import {
  Button,
  Menu,
  MenuDivider,
  MenuItem,
  MenuItemRadio,
  MenuList,
  MenuPopover,
  MenuTrigger,
} from '@fluentui/react-components';
import { kestro } from '#bridge/kestro.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useParts } from '#pages/shared/store.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import type { Talk } from './talk.ts';

/** `run` shows what goes wrong. */
export interface MenuOfChat {
  readonly talk: Talk;
  readonly run: (work: Promise<unknown>) => void;
}

const mostProjects = 12;

export function ProjectMenu({ talk, run }: MenuOfChat) {
  const { workspaceId, name } = useParts(talk, ({ chat }) => ({
    workspaceId: chat?.workspaceId,
    name: talk.project(chat?.workspaceId)?.name,
  }));
  return (
    <Menu checkedValues={{ project: workspaceId === undefined ? [] : [workspaceId] }} hasCheckmarks>
      <MenuTrigger disableButtonEnhancement>
        <Button size="small" appearance="subtle" className="chat-name" icon={<Icon name="Folder" />}>
          {name ?? tr('Project')}
        </Button>
      </MenuTrigger>
      <MenuPopover>
        <ProjectList talk={talk} run={run} />
      </MenuPopover>
    </Menu>
  );
}

function ProjectList({ talk, run }: MenuOfChat) {
  const { projects = [], workspaceId } = useParts(talk, ({ chat, projects }) => ({
    projects,
    workspaceId: chat?.workspaceId,
  }));
  const shown = projects.find(({ id }) => id === workspaceId);
  const recent = projects.toSorted((one, other) => other.updatedAt - one.updatedAt).slice(0, mostProjects);
  const rename = async () => {
    const name = await talk.window.askText({
      message: tr('What is the project called?'),
      text: shown!.name,
      buttons: [tr('Rename'), tr('Cancel')],
    });
    if (name) await kestro().request(IPC.renameProject, { workspaceId: shown!.id, name });
  };
  return (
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
      {shown && (
        <MenuItem onClick={() => run(removeProject(talk, shown.id, shown.name))}>
          {tr('Remove from List…')}
        </MenuItem>
      )}
    </MenuList>
  );
}

export async function removeProject(talk: Talk, workspaceId: string, name: string): Promise<void> {
  const answer = await talk.window.ask({
    message: tr('Remove “{name}” from the list?', { name }),
    detail: tr('Its chats are deleted. The folder and its files stay.'),
    buttons: [tr('Remove'), tr('Cancel')],
  });
  if (answer === 0) await kestro().request(IPC.removeProject, { workspaceId });
}
