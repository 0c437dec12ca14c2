// Channels of projects: their list, their chats, and the way from a document to the project in which it lies.

import type { ListedChat, NewEntryKind, TreeNode, WorkspaceSummary } from '#shared/agent/projects.ts';
import { event, request } from '#shared/channels/channel.ts';
import type { DocumentCopy } from '#shared/channels/media/uploads.ts';
import type { ChatPlace } from '#shared/chat/events.ts';

/** What the agent may do with a document that lies in no project. */
export interface FolderQuestion {
  /** The name of the document's folder. */
  readonly folder: string;
  /** The folder holds much more than this work: only a copy can go into a project. */
  readonly copyOnly: boolean;
}

export const projectChannels = {
  listProjects: request<void, readonly WorkspaceSummary[]>('projects:list'),
  projectsChanged: event<readonly WorkspaceSummary[]>('projects:changed'),
  /**
   * The project of a document, or what has to be asked first; `place` where it has no file yet. Nothing for an object of
   * another document.
   */
  projectOfDocument: request<
    { readonly docId: string },
    { readonly workspaceId: string } | { readonly ask: FolderQuestion | 'place' } | null
  >('projects:of-document'),
  /**
   * Makes the document's folder a project, or a new project with a copy of the document, which then opens: with the
   * unsaved `work` where there is some. A document without a file gets a new project, and its first save goes there.
   */
  adoptDocument: request<
    { readonly docId: string; readonly copy: boolean; readonly work?: DocumentCopy },
    { readonly workspaceId: string /** The copy's path there. */; readonly copied?: string }
  >('projects:adopt-document'),
  /** In which new projects get their folders. */
  projectsFolder: request<void, string>('projects:folder'),
  createProject: request<{ readonly name: string }, WorkspaceSummary>('projects:create'),
  /** Asks for a folder; null when none was chosen. */
  addProjectFolder: request<void, WorkspaceSummary | null>('projects:add-folder'),
  /** Asks where the folder of a project is now. */
  locateProject: request<{ readonly workspaceId: string }, void>('projects:locate'),
  /** An empty text takes a detail away; what is missing stays. */
  changeProject: request<
    {
      readonly workspaceId: string;
      readonly name?: string;
      readonly client?: string;
      readonly codename?: string;
      readonly template?: string;
      readonly archived?: boolean;
    },
    void
  >('projects:change'),
  /** Its folder and files stay. */
  removeProject: request<{ readonly workspaceId: string }, void>('projects:remove'),

  /** What lies in one folder of a project; an empty path is the project's own. */
  listFolder: request<{ readonly workspaceId: string; readonly path: string }, readonly TreeNode[]>(
    'files:list',
  ),
  findFiles: request<{ readonly workspaceId: string; readonly query: string }, readonly TreeNode[]>(
    'files:find',
  ),
  filesChanged: event<{ readonly workspaceId: string }>('files:changed'),
  /** Shows a file of the project, by its path there or its absolute one, in the window that asks. */
  openProjectFile: request<{ readonly workspaceId: string; readonly path: string }, void>('files:open'),
  /** Those below answer the absolute path of the entry as it is then. */
  createEntry: request<
    {
      readonly workspaceId: string;
      readonly folder: string;
      readonly kind: NewEntryKind;
      readonly name?: string;
    },
    string
  >('files:create'),
  renameEntry: request<
    { readonly workspaceId: string; readonly path: string; readonly name: string },
    string
  >('files:rename'),
  moveEntry: request<
    { readonly workspaceId: string; readonly path: string; readonly folder: string },
    string
  >('files:move'),
  /** Answers the token that brings it back. */
  trashEntry: request<{ readonly workspaceId: string; readonly path: string }, string>('files:trash'),
  restoreEntry: request<{ readonly token: string }, string>('files:restore'),
  /** Asks for files and copies them into the folder. */
  importFiles: request<{ readonly workspaceId: string; readonly folder: string }, readonly string[]>(
    'files:import',
  ),
  /** The same for a file that was dropped, which the page has as bytes. */
  importBytes: request<
    {
      readonly workspaceId: string;
      readonly folder: string;
      readonly name: string;
      readonly bytes: Uint8Array;
    },
    string
  >('files:import-bytes'),
  setFileRole: request<
    { readonly workspaceId: string; readonly path: string; readonly role: string | null },
    void
  >('files:set-role'),
  setClientFacing: request<
    { readonly workspaceId: string; readonly path: string; readonly on: boolean },
    void
  >('files:set-client-facing'),

  newChat: request<{ readonly workspaceId: string }, ChatPlace>('projects:new-chat'),
  findChats: request<
    { readonly query: string; readonly offset?: number },
    { readonly entries: readonly ListedChat[]; readonly nextOffset: number | null }
  >('projects:find-chats'),
  archivedChats: request<void, readonly ListedChat[]>('projects:archived-chats'),
  renameChat: request<ChatPlace & { readonly title: string }, void>('projects:rename-chat'),
  chooseModel: request<ChatPlace & { readonly model: string; readonly effort: string }, void>(
    'projects:choose-model',
  ),
  pinChat: request<ChatPlace & { readonly pinned: boolean }, void>('projects:pin-chat'),
  /** The pinned chats, the first one first. */
  orderPins: request<readonly ChatPlace[], void>('projects:order-pins'),
  archiveChat: request<ChatPlace & { readonly archived: boolean }, void>('projects:archive-chat'),
  deleteChat: request<ChatPlace, void>('projects:delete-chat'),
};
