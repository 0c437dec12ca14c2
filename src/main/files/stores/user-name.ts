// The name that documents keep beside a person's changes.
import { userInfo } from 'node:os';
import { cleanName } from '#shared/settings.ts';
import { tr } from '#types/tr.ts';
import type { SettingsFile } from './settings-file.ts';

/** The chosen name, or else that of the system's account. */
export const userNameOf = ({ current }: Pick<SettingsFile, 'current'>): string =>
  current.userName || accountName() || tr('Author');

/** Some accounts have no entry in the system's list. */
function accountName(): string | undefined {
  try {
    return cleanName(userInfo().username);
  } catch {
    return undefined;
  }
}
