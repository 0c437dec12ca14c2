// The name that documents keep beside a person's changes.
import { userInfo } from 'node:os';
import { tr } from '#types/tr.ts';
import type { SettingsFile } from './settings.ts';

const longestName = 100;

/** The chosen name, or else that of the system's account. */
export const userNameOf = ({ current }: Pick<SettingsFile, 'current'>): string =>
  current.userName || accountName() || tr('Author');

/** As it may stand in a document; nothing when there is none left. */
export const cleanUserName = (typed: unknown): string | undefined =>
  String(typed)
    .replace(/[\p{Cc}\s]+/gu, ' ')
    .trim()
    .slice(0, longestName) || undefined;

/** Some accounts have no entry in the system's list. */
function accountName(): string | undefined {
  try {
    return cleanUserName(userInfo().username);
  } catch {
    return undefined;
  }
}
