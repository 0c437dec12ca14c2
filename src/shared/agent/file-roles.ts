// What the files of a project are for. A folder at the top of the project gives its role to everything in it.
import { tr } from '#types/tr.ts';

export interface FileRole {
  readonly id: string;
  readonly label: string;
  /** The folder at the top of a project whose files have this role. */
  readonly folder?: string;
}

export const FILE_ROLES: readonly FileRole[] = [
  /** What the person brought: the agent reads it, and never writes it. */
  { id: 'source', label: tr('Source'), folder: 'Sources' },
  { id: 'template', label: tr('Template'), folder: 'Templates' },
  { id: 'output', label: tr('Result'), folder: 'Results' },
  { id: 'working', label: tr('Working file') },
];

export const isFileRole = (id: unknown): id is string => FILE_ROLES.some(role => role.id === id);
