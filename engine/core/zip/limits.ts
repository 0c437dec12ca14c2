// How large a package may be before it is refused.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

const MiB = 1024 * 1024;

/** The limits of every package that is opened. */
export interface PackageLimits {
  /** The largest package file, in bytes. */
  readonly maxInputBytes: number;
  /** The largest sum of the sizes that its parts declare. */
  readonly maxInflatedBytes: number;
  readonly maxParts: number;
  /** The largest ratio of inflated to compressed size, which holds only beyond `ratioGraceBytes`. */
  readonly maxCompressionRatio: number;
  readonly ratioGraceBytes: number;
}

const defaults: PackageLimits = {
  maxInputBytes: 512 * MiB,
  maxInflatedBytes: 2048 * MiB,
  maxParts: 20_000,
  maxCompressionRatio: 250,
  ratioGraceBytes: 32 * MiB,
};

const inForce = defaults;

/** The limits in force; every check reads them when it runs. */
export function packageLimits(): PackageLimits {
  return inForce;
}

type LimitName = Exclude<keyof PackageLimits, 'ratioGraceBytes'>;

/** A package over one of the limits; its message is for the person who opened the file. */
class PackageLimitError extends UserFacingError {
  override name = 'PackageLimitError';
  readonly limit: LimitName;

  constructor(limit: LimitName, message: string) {
    super(message);
    this.limit = limit;
  }
}

/** The error of a file of `bytes` bytes. */
export function inputTooLarge(bytes: number): PackageLimitError {
  return new PackageLimitError(
    'maxInputBytes',
    tr('This file is too large to open: it is {size}, over the {limit} limit.', {
      size: sizeText(bytes),
      limit: sizeText(inForce.maxInputBytes),
    }),
  );
}

/** The error of a package whose parts add up to `total` bytes. */
export function inflatedTooLarge(total: number): PackageLimitError {
  return new PackageLimitError(
    'maxInflatedBytes',
    tr(
      'This file is too large to open: its contents unpack to more than {limit} (Office package inflation limit exceeded at {total}).',
      { limit: sizeText(inForce.maxInflatedBytes), total: sizeText(total) },
    ),
  );
}

/** The error of a package of `count` parts. */
export function tooManyParts(count: number): PackageLimitError {
  return new PackageLimitError(
    'maxParts',
    tr(
      "This file can't be opened: it has {count} parts, over the limit of {limit} (Office package inflation limit exceeded).",
      { count, limit: inForce.maxParts },
    ),
  );
}

/** The error of a package that inflates to many times its own size, as no document does. */
export function ratioTooLarge(inflated: number, compressed: number): PackageLimitError {
  return new PackageLimitError(
    'maxCompressionRatio',
    tr(
      "This file can't be opened: its contents unpack from {compressed} to {inflated}, which no document does.",
      { compressed: sizeText(compressed), inflated: sizeText(inflated) },
    ),
  );
}

function sizeText(bytes: number): string {
  const megabytes = Math.ceil(bytes / MiB);
  if (bytes < 1024 * MiB) return `${megabytes} MB`;
  return `${(bytes / (1024 * MiB)).toFixed(1).replace(/\.0$/, '')} GB`;
}
