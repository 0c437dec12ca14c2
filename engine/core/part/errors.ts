// The errors of parts that were damaged on the way.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** A part's bytes are not those that its entry in the file records. */
export class PartCrcError extends Error {
  override name = 'PartCrcError';
  readonly part: string;

  constructor(part: string, options?: ErrorOptions) {
    super(`${part} is damaged: its contents are not those that were saved`, options);
    this.part = part;
  }
}

/** A change would write over a part that could be read only up to its damage, and lose what is stored behind that. */
export class DamagedPartError extends UserFacingError {
  override name = 'DamagedPartError';

  constructor(part: string) {
    super(
      tr(
        'This can’t be changed: {part} is damaged in the file, and what is left of it would be lost. To change it all the same, copy everything into a new document.',
        { part },
      ),
    );
  }
}
