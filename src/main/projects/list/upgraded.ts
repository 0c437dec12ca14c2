// Brings the stored list to today's form, and notes which chats were cut off when the application ended.
import { randomUUID } from 'node:crypto';
import { blankManifest } from '#main/projects/manifest/manifest.ts';
import type { ChatRecord, WorkspaceRecord } from './records.ts';

type Stored = Partial<WorkspaceRecord> & { readonly status?: string; readonly changes?: unknown };

/** `changed`: the list has to be saved. Records without a folder are left out: nobody could do anything with them. */
export function upgraded(stored: readonly unknown[]): {
  readonly records: readonly WorkspaceRecord[];
  readonly changed: boolean;
} {
  let changed = false;
  const records = stored.filter(isRecord).map(({ status, changes, ...record }): WorkspaceRecord => {
    const id = record.id ?? randomUUID();
    const name = record.name ?? '';
    const archived = status === 'done' || status === 'canceled';
    const chats = (Array.isArray(record.chats) ? record.chats : []).map(withoutTurn);
    changed ||=
      changes !== undefined || !record.project || chats.some((chat, at) => chat !== record.chats?.[at]);
    return {
      ...record,
      id,
      name,
      path: record.path!,
      project: withoutMilestone(record.project) ?? blankManifest(id, name, { archived }),
      createdAt: record.createdAt ?? Date.now(),
      updatedAt: record.updatedAt ?? Date.now(),
      chats,
    };
  });
  return { records, changed };
}

const isRecord = (value: unknown): value is Stored =>
  typeof (value as Stored | null)?.path === 'string' && (value as Stored).path !== '';

const withoutTurn = (chat: ChatRecord): ChatRecord =>
  chat.activeTurn ? { ...chat, activeTurn: false, interrupted: true, unread: true } : chat;

function withoutMilestone(project: WorkspaceRecord['project'] | undefined) {
  if (!project) return undefined;
  const { nextMilestone: _, ...rest } = project as typeof project & { nextMilestone?: unknown };
  return rest;
}
