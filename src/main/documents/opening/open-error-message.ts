// Why a file can't be read, in a sentence for the person who asked for it.
import { basename, sep } from 'node:path';
import { damagedAdvice, damagedText } from '#shared/documents/damaged-file.ts';
import { textForPerson } from '#shared/text-for-person.ts';
import { tr } from '#types/tr.ts';

/**
 * Each pattern is anchored to a whole folder name: "OneDrive - Work" counts, "OneDriveBackup"
 * doesn't.
 */
const cloudFolders: readonly (readonly [pattern: RegExp, provider: string])[] = [
  [/^OneDrive( - .*)?$/, 'OneDrive'],
  [/^Dropbox( \(.*\))?$/, 'Dropbox'],
  [/^(Google Drive|GoogleDrive-.*|My Drive)$/, 'Google Drive'],
  [/^(iCloud Drive|com~apple~CloudDocs)$/, 'iCloud Drive'],
  [/^Nextcloud$/, 'Nextcloud'],
  [/^Box( Sync)?$/, 'Box'],
];

/** The storage service whose synced folder holds the path. */
function cloudProviderOf(path: string): string | undefined {
  const folders = path.split(sep);
  // The order of the table decides, not the depth in the path: a Dropbox folder inside a OneDrive
  // folder still gives OneDrive. The file's own name is tested along with its folders.
  return cloudFolders.find(([pattern]) => folders.some(folder => pattern.test(folder)))?.[1];
}

/**
 * The error's code picks the sentence; the provider only matters for a timeout. An error that is
 * null or has no code falls through to the default.
 */
export function openErrorMessage(error: unknown, filePath: string): string {
  const name = basename(filePath);
  const provider = cloudProviderOf(filePath);
  switch ((error as NodeJS.ErrnoException)?.code) {
    case 'ETIMEDOUT':
      return provider
        ? tr(
            "{name} is stored online in {provider} and couldn't be downloaded. Check that {provider} is signed in and syncing, then try again.",
            { name, provider },
          )
        : tr(
            "{name} couldn't be read in time. If it is on a network or cloud drive, check that the drive is connected, then try again.",
            { name },
          );
    case 'ENOENT':
    case 'ENOTDIR':
      return tr('{name} no longer exists. It may have been moved, renamed or deleted.', { name });
    case 'EACCES':
    case 'EPERM':
      return tr("kestro doesn't have permission to read {name}.", { name });
    // Admission sets this code itself on whatever isn't a regular file, without a syscall. Without
    // this case such a path would be described as damaged.
    case 'EISDIR':
      return tr("{name} can't be opened: it isn't a file.", { name });
    case 'EBUSY':
      return tr('Another program is using {name}. Close it there, then try again.', { name });
    default:
      // A drive that fails says nothing about the file.
      if ((error as NodeJS.ErrnoException)?.syscall) {
        return tr(
          '{name} couldn’t be read. Check that its disk or network location is still connected, then try again.',
          { name },
        );
      }
      // Left are errors with neither a listed code nor a syscall, so the words about damage go
      // along here.
      return textForPerson(error, `${damagedText(name)} ${damagedAdvice()}`);
  }
}
