// The one error of a failed write: it tells a person what went wrong, whether the original is intact, and
// where a copy of it lies.
import { basename, dirname } from 'node:path';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface WriteOutcome {
  /** A copy of the original that the person can go back to. */
  readonly recoveryPath?: string;
  /** The whole new file is in place, but it isn't certain that it survives a power cut. */
  readonly committed?: boolean;
  /** Whether a file was there before; unknown when the write failed before it looked. */
  readonly replacing?: boolean;
}

const unreachable = new Set(
  'EHOSTDOWN EHOSTUNREACH ENETDOWN ENETUNREACH ENETRESET ECONNRESET ECONNABORTED ETIMEDOUT ENOTCONN ESTALE EREMOTEIO'.split(
    ' ',
  ),
);

export class AtomicWriteError extends UserFacingError {
  override name = 'AtomicWriteError';
  readonly code: string;
  /** What went wrong and what helps, for who knows already what wasn't saved. */
  readonly reason: string;
  /** The message for a reader who knows already which file it is about. */
  readonly detail: string;
  readonly recoveryPath?: string;
  readonly committed: boolean;
  /** Another program keeps the file for itself: the same save succeeds once it lets go. */
  readonly inUse: boolean;

  constructor(target: string, cause: unknown, outcome: WriteOutcome = {}) {
    const inUse = isInUse(cause);
    const reason = inUse ? inUseReason() : reasonOf(target, cause);
    const rest = outcomeSentence(outcome) + recoverySentence(outcome.recoveryPath);
    super(tr('Could not save “{file}”: {reason}. ', { file: basename(target), reason }) + rest, { cause });
    this.reason = `${reason}.`;
    this.detail = `${reason}. ${rest}`;
    this.code = (cause as NodeJS.ErrnoException)?.code ?? 'EIO';
    if (outcome.recoveryPath) this.recoveryPath = outcome.recoveryPath;
    this.committed = outcome.committed ?? false;
    this.inUse = inUse;
  }
}

/** Another writer holds the destination's lock. */
export class DestinationBusyError extends Error {
  override name = 'DestinationBusyError';
  readonly code = 'EBUSY';
}

function isInUse(cause: unknown): boolean {
  const { code, syscall } = (cause ?? {}) as NodeJS.ErrnoException;
  if (code === 'EBUSY' || code === 'ETXTBSY') return true;
  // Rights were looked at before: what Windows then refuses is a file that a program keeps open.
  const refused = code === 'EPERM' || code === 'EACCES';
  return process.platform === 'win32' && refused && syscall === 'rename';
}

function outcomeSentence({ committed, replacing }: WriteOutcome): string {
  if (committed) {
    return tr('The complete new file was installed, but its durability could not be confirmed. ');
  }
  return replacing === false
    ? tr('No file was created. ')
    : tr('The save did not replace the original file. ');
}

function recoverySentence(recoveryPath: string | undefined): string {
  return recoveryPath
    ? tr('Recover the original from “{recoveryPath}”.', { recoveryPath })
    : tr('Keep the document open and retry or choose another location.');
}

const inUseReason = () => tr('Another program is using the file. Close it there, then save again');

function reasonOf(target: string, cause: unknown): string {
  const error = cause as (NodeJS.ErrnoException & { readonly dest?: string }) | undefined;
  const known =
    error?.syscall && error.code ? systemReason(target, error.code, error.path, error.dest) : undefined;
  return known ?? (cause instanceof Error ? cause.message : String(cause));
}

function systemReason(target: string, code: string, path?: string, copy?: string): string | undefined {
  const folder = dirname(path && path !== target ? path : target);
  switch (code) {
    case 'EACCES':
    case 'EPERM':
      return tr("Can't write to “{where}”: permission denied", { where: refusedPlace(target, path) });
    case 'EROFS':
      return tr("Can't write to “{where}”: read-only file system", { where: refusedPlace(target, path) });
    case 'EDQUOT':
      return tr('Your storage quota for “{folder}” is used up. Free up some space in it', {
        folder: dirname(copy ?? path ?? target),
      });
    case 'ENOSPC':
      return tr('The disk that holds “{folder}” is full. Free up some space on it', {
        folder: dirname(copy ?? path ?? target),
      });
    case 'EIO':
    case 'ENXIO':
    case 'ENODEV':
      return tr(
        'The disk or network location that holds “{folder}” could not be written. Check that it is still connected',
        { folder },
      );
    case 'ENOENT':
    case 'ENOTDIR':
      return tr("The folder “{folder}” can't be found. It may have been moved, renamed or disconnected", {
        folder,
      });
    case 'ENAMETOOLONG':
      return tr('The file name or its folder path is too long');
    default:
      return unreachable.has(code)
        ? tr('The network location that holds “{folder}” is not responding. Check the connection', { folder })
        : undefined;
  }
}

/** The destination when it refuses itself, else the folder that does. */
function refusedPlace(target: string, path: string | undefined): string {
  if (path === target) return target;
  return dirname(path ?? target);
}
