// The project of the chat, and the ways to others.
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
import { useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useParts } from '#pages/shared/store.ts';
import type { WorkspaceSummary } from '#shared/agent/projects.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { listedProjects } from './listed-projects.ts';
import { ProjectDetails } from './project-details.tsx';
import type { Talk } from './talk.ts';

/** `run` shows what goes wrong. */
export interface MenuOfChat {
  readonly talk: Talk;
  readonly run: (work: Promise<unknown>) => void;
}

/** Those that were used last; the others are found by their names. */
const mostProjects = 12;

/**
 * The button shows the name of the chat's project, or a plain word while there is none.
 * ProjectList fills the popover and hands back, by `edit`, the project whose details are wanted.
 */
export function ProjectMenu({ talk, run }: MenuOfChat) {
  // Kept here and not in the list, so that the dialog stands beside the menu and doesn't depend on
  // the popover staying open. Clearing it takes the dialog away, and the next opening starts with
  // fresh fields.
  const [edited, setEdited] = useState<WorkspaceSummary>();
  // Only the id and the name are picked from the store. Without a chat both are undefined, and
  // then no project has a check mark.
  const { workspaceId, name } = useParts(talk, ({ chat }) => ({
    workspaceId: chat?.workspaceId,
    name: talk.project(chat?.workspaceId)?.name,
  }));
  return (
    <>
      <Menu checkedValues={{ project: workspaceId === undefined ? [] : [workspaceId] }} hasCheckmarks>
        <MenuTrigger disableButtonEnhancement>
          <Button size="small" appearance="subtle" className="chat-name" icon={<Icon name="Folder" />}>
            {name ?? tr('Project')}
          </Button>
        </MenuTrigger>
        <MenuPopover className="chat-list">
          <ProjectList talk={talk} run={run} edit={setEdited} />
        </MenuPopover>
      </Menu>
      {edited && <ProjectDetails project={edited} close={() => setEdited(undefined)} run={run} />}
    </>
  );
}

interface ListOfProjects extends MenuOfChat {
  readonly edit: (project: WorkspaceSummary) => void;
}

/**
 * A click on a project begins a new chat in it; the present chat isn't moved. The items further
 * down act on the project of the present chat, whichever projects the search or the archive switch
 * shows just then.
 */
function ProjectList({ talk, run, edit }: ListOfProjects) {
  // Projects may not be there yet. The empty list stands in for them, so that the menu can still
  // offer to make a project or add a folder.
  const { projects = [], workspaceId } = useParts(talk, ({ chat, projects }) => ({
    projects,
    workspaceId: chat?.workspaceId,
  }));
  // The search field appears when there are more than 12 projects, archived ones counted. With a
  // query all matches are listed; without one, the first 12 of `listed`. Of 30 projects, 18 are
  // thus reached only by typing.
  const [query, setQuery] = useState('');
  const [isArchive, setArchive] = useState(false);
  // Looked up among all projects, not in `listed`, so that an archived project or one that the
  // query leaves out still has its items. If it is undefined, those items aren't drawn.
  const shown = projects.find(({ id }) => id === workspaceId);
  const listed = listedProjects(projects, query, isArchive);
  // May be called only where `shown` is set, as in the item that archives, which is drawn under
  // that condition.
  const change = (details: { readonly archived: boolean }) =>
    run(kestro().request(IPC.changeProject, { workspaceId: shown!.id, ...details }));
  return (
    <>
      {projects.length > mostProjects && (
        <Input
          size="small"
          value={query}
          placeholder={tr('Search projects')}
          aria-label={tr('Search projects')}
          onChange={(_, { value }) => setQuery(value)}
        />
      )}
      <MenuList>
        {(query ? listed : listed.slice(0, mostProjects)).map(({ id, name, missing }) => (
          <MenuItemRadio key={id} name="project" value={id} onClick={() => run(talk.newChat(id))}>
            {missing ? tr('{name} (folder not found)', { name }) : name}
          </MenuItemRadio>
        ))}
        {projects.some(({ archived }) => archived) && (
          <MenuItem persistOnClick onClick={() => setArchive(!isArchive)}>
            {isArchive ? tr('Show Projects') : tr('Show Archived Projects')}
          </MenuItem>
        )}
        {projects.length > 0 && <MenuDivider />}
        <MenuItem onClick={() => run(talk.createProject())}>{tr('New Project…')}</MenuItem>
        <MenuItem onClick={() => run(talk.addFolder())}>{tr('Add Folder…')}</MenuItem>
        {shown && <MenuDivider />}
        {shown && <MenuItem onClick={() => edit(shown)}>{tr('Project Details…')}</MenuItem>}
        {shown?.missing && (
          <MenuItem onClick={() => run(kestro().request(IPC.locateProject, { workspaceId: shown.id }))}>
            {tr('Locate…')}
          </MenuItem>
        )}
        {shown && (
          <MenuItem onClick={() => change({ archived: !shown.archived })}>
            {shown.archived ? tr('Unarchive') : tr('Archive')}
          </MenuItem>
        )}
        {shown && (
          <MenuItem onClick={() => run(removeProject(talk, shown.id, shown.name))}>
            {tr('Remove from List…')}
          </MenuItem>
        )}
      </MenuList>
    </>
  );
}

/**
 * Asks first, since the chats go with the entry. A failed request rejects the promise, so a caller
 * should hand it to something that shows errors, as ProjectList does with `run`.
 */
export async function removeProject(talk: Talk, workspaceId: string, name: string): Promise<void> {
  const answer = await talk.window.ask({
    message: tr('Remove “{name}” from the list?', { name }),
    detail: tr('Its chats are deleted. The folder and its files stay.'),
    buttons: [tr('Remove'), tr('Cancel')],
  });
  // The answer is the place of the button in the list above: 0 is Remove. Any other answer leaves
  // the project alone, so the order of the buttons matters.
  if (answer === 0) await kestro().request(IPC.removeProject, { workspaceId });
}
