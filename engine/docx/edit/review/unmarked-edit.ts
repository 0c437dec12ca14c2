// What a tracked edit fails with when the file has no record for it.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export class UnmarkedEditError extends UserFacingError {
  override name = 'UnmarkedEditError';

  constructor() {
    super(tr('Track Changes can’t mark this edit. To make it all the same, turn Track Changes off first.'));
  }
}
