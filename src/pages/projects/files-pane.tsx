// The files of a project as a tree, at the window's left edge.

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
  Tree,
  TreeItem,
  TreeItemLayout,
} from '@fluentui/react-components';
import { type DragEvent, type ReactElement, useEffect, useMemo, useRef, useState } from 'react';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { region } from '#pages/shared/settings/settings.ts';
import { useStore } from '#pages/shared/store.ts';
import { FILE_ROLES } from '#shared/agent/file-roles.ts';
import { roleOf } from '#shared/agent/project-files.ts';
import {
  NEW_ENTRY_KINDS,
  type NewEntryKind,
  type TreeNode,
  type WorkspaceSummary,
} from '#shared/agent/projects.ts';
import { tr } from '#types/tr.ts';
import { ProjectFiles } from './files-state.ts';
import { MadePages } from './made-pages.tsx';
import type { FilesWindow, Part } from './pane-part.ts';

/** An entry costs some milliseconds: a large folder shows its first ones, and more as somebody scrolls towards them. */
const shownAtOnce = 60;
/**
 * Marks a drag that began in this pane. The value it carries is the entry's project path, so drop
 * can tell moving an entry from taking in files from outside.
 */
const dragged = 'application/x-kestro-project-path';

/**
 * Makes one ProjectFiles store for the project and hands it down in part, so tree, menus and name
 * field all act on the same state. The open items are the keys of folders, which means a folder
 * unfolds when its listing has arrived, not at the click. Search results, while there are any,
 * take the place of the top level.
 */
export function FilesPane({
  project,
  window,
}: {
  readonly project: WorkspaceSummary;
  readonly window: FilesWindow;
}) {
  // Tied to the project's id: another project gets a new store with nothing open, while a new
  // summary of the same project keeps the open folders.
  const files = useMemo(() => new ProjectFiles(project.id), [project.id]);
  // start answers the call that ends listening, and the effect returns it as its cleanup. A
  // changed window object also ends and restarts it, which reads all open folders again.
  useEffect(() => files.start(window.showError), [files, window]);
  const { folders, found, removed, pages } = useStore(files);
  // Event handlers can't await, so every failed request started through here ends in showError
  // instead of as an unhandled rejection.
  const run = (work: Promise<unknown>) => void work.catch(window.showError);
  const part = { files, project, window, run };
  return (
    <>
      <header>
        <h2>{project.name}</h2>
        <span>
          <NewMenu {...part}>
            <Button size="small" appearance="subtle" icon={<Icon name="Add" />} title={tr('New')} />
          </NewMenu>
          <Button
            size="small"
            appearance="subtle"
            icon={<Icon name="Dismiss" />}
            aria-label={tr('Close {name}', { name: tr('Files') })}
            onClick={window.close}
          />
        </span>
      </header>
      <Input
        size="small"
        className="files-search"
        placeholder={tr('Search files')}
        aria-label={tr('Search files')}
        onChange={(_, { value }) => run(files.find(value))}
      />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: files can be dropped anywhere in the pane */}
      <div className="pane-body" onDragOver={allowDrop} onDrop={event => drop(event, '', part)}>
        <Tree
          aria-label={tr('Files')}
          size="small"
          openItems={[...folders.keys()]}
          onOpenChange={(_, { open, value }) => {
            // Opening has to ask for the listing and can fail, so it goes through run; closing
            // only forgets what was read.
            if (open) run(files.open(String(value)));
            else files.close(String(value));
          }}
        >
          <Nodes nodes={found ?? folders.get('') ?? []} {...part} />
        </Tree>
        {found?.length === 0 && <p>{tr('No file is called so.')}</p>}
        {!found && folders.get('')?.length === 0 && (
          <p>
            {project.missing
              ? tr('The project’s folder wasn’t found. Choose Locate… in the project’s menu.')
              : tr('This folder is empty.')}
          </p>
        )}
        {!found && pages.length > 0 && <MadePages pages={pages} {...part} />}
      </div>
      {removed && (
        <div className="files-removed" role="status">
          <span>{tr('“{name}” is in the Trash.', { name: removed.name })}</span>
          <Button size="small" onClick={() => run(files.restore())}>
            {tr('Undo')}
          </Button>
        </div>
      )}
    </>
  );
}

/**
 * Draws one folder's entries. Node draws Nodes again for an open folder inside, so each folder
 * counts for itself how many of its entries are shown.
 */
function Nodes({ nodes, ...part }: Part & { readonly nodes: readonly TreeNode[] }) {
  const { renaming } = useStore(part.files);
  // Of 200 entries 60 are shown first, then 120, 180 and all. If the entry at index 149 is being
  // renamed, 150 are shown at once. With no such entry here findIndex gives -1, so the other side
  // of the maximum is 0 and reached decides.
  const [reached, setReached] = useState(shownAtOnce);
  // A new entry gets its name in its place, however far down that is.
  const shown = Math.max(reached, nodes.findIndex(({ relPath }) => relPath === renaming) + 1);
  return (
    <>
      {nodes.slice(0, shown).map(node => (
        <Node key={node.relPath} node={node} {...part} />
      ))}
      {nodes.length > shown && (
        <More count={nodes.length - shown} whenNear={() => setReached(shown + shownAtOnce)} />
      )}
    </>
  );
}

function More({ count, whenNear }: { readonly count: number; readonly whenNear: () => void }) {
  const line = useRef<HTMLParagraphElement>(null);
  // Runs after every render, on purpose without a dependency list. A new observer reports at once
  // where the line is, so if it is still near after 60 more entries, the next ones follow until it
  // is pushed away. A kept observer would report only a change, and would call an outdated
  // whenNear.
  useEffect(() => {
    // The margin counts the line as visible 400 pixels before it scrolls into view, so entries are
    // usually there before somebody reaches them.
    const watch = new IntersectionObserver(([entry]) => entry?.isIntersecting && whenNear(), {
      scrollMargin: '400px',
    });
    watch.observe(line.current!);
    return () => watch.disconnect();
  });
  return <p ref={line}>{tr('{count} more', { count: count.toLocaleString(region()) })}</p>;
}

/**
 * One entry, with its menu and, for an open folder, its contents. The items of a folder lie inside
 * the folder's own item, so events from them bubble through it; the handlers here therefore stop
 * them or compare target with currentTarget.
 */
function Node({ node, ...part }: Part & { readonly node: TreeNode }) {
  const { files, window, run } = part;
  const { folders, renaming } = useStore(files);
  const { name, relPath } = node;
  const isFolder = node.type === 'dir';
  // Undefined while the folder is closed or its first listing is on the way; an empty list means
  // it is open and has nothing in it.
  const inner = folders.get(relPath);
  return (
    <TreeItem
      itemType={isFolder ? 'branch' : 'leaf'}
      value={relPath}
      draggable
      onDragStart={event => {
        // Without this the folder around would handle the same drag next and put its own path in
        // place of this one.
        event.stopPropagation();
        event.dataTransfer.setData(dragged, relPath);
      }}
      {...(isFolder && {
        onDragOver: allowDrop,
        // Only folders take drops themselves. A drop on a file bubbles to the folder that holds
        // it, or to the pane, which stands for the project's own folder.
        onDrop: (event: DragEvent) => drop(event, relPath, part),
      })}
      onFocus={({ target, currentTarget }) => target === currentTarget && files.choose(node)}
      onDoubleClick={() => !isFolder && run(files.openFile(relPath))}
      onKeyDown={event => {
        // Keys pressed in an entry inside bubble up to here too: without the second check, Delete
        // on a file would also remove every folder around it.
        if (renaming === relPath || event.currentTarget !== event.target) return;
        if (event.key === 'Enter' && !isFolder) run(files.openFile(relPath));
        if (event.key === 'F2') files.update({ renaming: relPath });
        if (event.key === 'Delete') run(files.remove(node));
      }}
    >
      <EntryMenu node={node} {...part}>
        <TreeItemLayout iconBefore={isFolder ? <Icon name="Folder" /> : window.icon(name)}>
          {renaming === relPath ? <NameField node={node} {...part} /> : name}
        </TreeItemLayout>
      </EntryMenu>
      {isFolder && <Tree>{inner && <Nodes nodes={inner} {...part} />}</Tree>}
    </TreeItem>
  );
}

/**
 * A browser allows a drop only where dragover is cancelled. Anything but an entry or files, such
 * as selected text, is left alone and so can't be dropped here.
 */
function allowDrop(event: DragEvent): void {
  // During a drag the browser shows only the types of the data, not the data itself, so the path
  // can't be looked at before the drop.
  if (!event.dataTransfer.types.some(type => type === dragged || type === 'Files')) return;
  event.preventDefault();
  event.stopPropagation();
}

function drop(event: DragEvent, folder: string, { files, run }: Part): void {
  const path = event.dataTransfer.getData(dragged);
  // Copied into an array during the event, because the browser empties the drag data once the
  // event is over, and take goes on long after that.
  const given = [...event.dataTransfer.files];
  if (!path && given.length === 0) return;
  event.preventDefault();
  // Keeps a drop on an inner folder from being handled again by the folders around it and by the
  // pane, which would put the entry elsewhere.
  event.stopPropagation();
  run(path ? files.move(path, folder) : files.take(given, folder));
}

/**
 * Leaving the field is the one way a name is handed to rename; Enter and Escape just leave it.
 */
function NameField({ node: { name, relPath }, files, run }: Part & { readonly node: TreeNode }) {
  // On focus the name is selected without its ending: in “report.final.docx” the first 12
  // characters. “Makefile” has no dot and “.env” has it at 0; both give 0, so the whole name is
  // selected.
  return (
    <Input
      size="small"
      autoFocus
      defaultValue={name}
      aria-label={tr('New name')}
      onFocus={({ target }) => target.setSelectionRange(0, Math.max(0, name.lastIndexOf('.')) || name.length)}
      onBlur={({ target }) => run(files.rename(relPath, target.value))}
      onKeyDown={event => {
        // Arrows, letters and Delete are for the text here; the tree would take them for moving
        // about or acting on entries.
        event.stopPropagation();
        // Has to come before the blur below: rename then gets the old name, and sends nothing.
        if (event.key === 'Escape') event.currentTarget.value = name;
        if (event.key === 'Enter' || event.key === 'Escape') event.currentTarget.blur();
      }}
    />
  );
}

/** Without a folder, for the one in which the person is. */
function NewMenu({
  folder,
  files,
  run,
  children,
}: Part & { readonly folder?: string; readonly children: ReactElement }) {
  // An undefined folder reaches create and bring, whose default parameter puts in the chosen one.
  // An empty string would not do that: it names the project's own folder.
  return (
    <Menu>
      <MenuTrigger disableButtonEnhancement>{children}</MenuTrigger>
      <MenuPopover>
        <MenuList>
          {Object.entries(NEW_ENTRY_KINDS).map(([kind, label]) => (
            <MenuItem key={kind} onClick={() => run(files.create(kind as NewEntryKind, folder))}>
              {label}
            </MenuItem>
          ))}
          <MenuDivider />
          <MenuItem onClick={() => run(files.bring(folder))}>{tr('Add Files…')}</MenuItem>
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}

/** At a right click, or the menu key. */
function EntryMenu({
  node,
  children,
  ...part
}: Part & { readonly node: TreeNode; readonly children: ReactElement }) {
  const { files, project, run } = part;
  const { relPath } = node;
  const isFolder = node.type === 'dir';
  // A path that isn't in the record counts as not for clients.
  const isForClients = project.clientFacing[relPath] === true;
  // The checked role is worked out from the project's summary, not from the click, so the mark
  // moves when a new summary comes in.
  return (
    <Menu openOnContext checkedValues={{ role: [roleOf(relPath, project.roleOverrides)] }}>
      <MenuTrigger disableButtonEnhancement>{children}</MenuTrigger>
      <MenuPopover>
        <MenuList>
          {!isFolder && <MenuItem onClick={() => run(files.openFile(relPath))}>{tr('Open')}</MenuItem>}
          {isFolder && (
            <NewMenu folder={relPath} {...part}>
              <MenuItem>{tr('New')}</MenuItem>
            </NewMenu>
          )}
          <MenuItem onClick={() => files.update({ renaming: relPath })}>{tr('Rename')}</MenuItem>
          <Menu checkedValues={{ role: [roleOf(relPath, project.roleOverrides)] }}>
            <MenuTrigger disableButtonEnhancement>
              <MenuItem>{tr('Role')}</MenuItem>
            </MenuTrigger>
            <MenuPopover>
              <MenuList>
                {FILE_ROLES.map(({ id, label }) => (
                  <MenuItemRadio
                    key={id}
                    name="role"
                    value={id}
                    onClick={() => run(files.setRole(relPath, id))}
                  >
                    {label}
                  </MenuItemRadio>
                ))}
              </MenuList>
            </MenuPopover>
          </Menu>
          <MenuItem onClick={() => run(files.setClientFacing(relPath, !isForClients))}>
            {isForClients ? tr('Not for Clients') : tr('For Clients to See')}
          </MenuItem>
          <MenuDivider />
          <MenuItem onClick={() => run(files.remove(node))}>{tr('Move to Trash')}</MenuItem>
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}
