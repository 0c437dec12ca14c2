// Projects and their chats, as lists show them.
import { tr } from '#types/tr.ts';

/** A project's own description, which travels with its folder. */
export interface ProjectManifest {
  readonly version: 1;
  readonly id: string;
  readonly name: string;
  readonly client: string | null;
  readonly codename: string | null;
  readonly archived: boolean;
  /** The project path of its template file. */
  readonly template: string | null;
  readonly roleOverrides: Readonly<Record<string, string>>;
  readonly clientFacing: Readonly<Record<string, true>>;
}

/** How a chat's last turn ended. */
export type TurnOutcome = 'done' | 'stopped' | 'failed';

export interface ChatSummary {
  readonly id: string;
  readonly title: string;
  readonly createdAt: number;
  readonly updatedAt: number;
  readonly running: boolean;
  readonly needsApproval: boolean;
  /** Its turn waits until another one ends. */
  readonly queued: boolean;
  readonly interrupted: boolean;
  readonly unread: boolean;
  readonly outcome: TurnOutcome | undefined;
  readonly model: string;
  readonly automationId: string | undefined;
  /** Its place among the pinned chats of all projects. */
  readonly pin?: number;
  readonly archivedAt?: number;
}

export interface WorkspaceSummary
  extends Pick<
    ProjectManifest,
    'client' | 'codename' | 'archived' | 'template' | 'roleOverrides' | 'clientFacing'
  > {
  readonly id: string;
  readonly name: string;
  readonly path: string;
  readonly createdAt: number;
  readonly updatedAt: number;
  readonly filesChangedAt?: number;
  readonly chats: readonly ChatSummary[];
  readonly chatCount: number;
  readonly archivedChatCount: number;
  /** They rise with each change: a list made at a lower one is out of date. */
  readonly archivedChatRevision: number;
  readonly chatRevision: number;
  readonly missing?: true;
  readonly accessDenied?: true;
  /** The project path of a manifest that couldn't be read and was set aside. */
  readonly manifestRecovered?: string;
}

/** A chat with the project in which it stands. */
export interface ListedChat {
  readonly workspaceId: string;
  readonly chat: ChatSummary;
}

export interface TreeNode {
  readonly name: string;
  readonly path: string;
  readonly relPath: string;
  readonly type: 'dir' | 'file';
}

/** What can be made in a project, with the name that it has until somebody gives it another. */
export const NEW_ENTRY_KINDS = {
  folder: tr('New folder'),
  docx: tr('Word document'),
  xlsx: tr('Workbook'),
  pptx: tr('Presentation'),
  md: tr('Notes'),
  txt: tr('Text'),
} as const;

export type NewEntryKind = keyof typeof NEW_ENTRY_KINDS;
