// What goes wrong when an encrypted document is opened, in words for the person who opens it.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** The password does not open the file. */
export class IncorrectPasswordError extends UserFacingError {
  override name = 'IncorrectPasswordError';

  constructor() {
    super(tr('The password is incorrect.'));
  }
}

/** The file's encryption can't be what its writer made. */
export function damagedEncryption(): Error {
  return new UserFacingError(
    tr("This file is encrypted, but its encryption is damaged, so it can't be opened."),
  );
}

/** The file is encrypted in a way that was in use before the present formats. */
export function olderEncryption(): Error {
  return new UserFacingError(
    tr(
      "This file uses an older kind of encryption, which kestro can't open. Save it again with a newer program.",
    ),
  );
}
