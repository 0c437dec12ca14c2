// The place that a person chose for a file, before anything is written there.
import { AtomicWriteError } from './atomic-write-error.ts';
import { canonicalTarget } from './destination.ts';

/** Where a write to `path` really goes. Where it can't go, this fails as the write would, so that people read why. */
export async function chosenTarget(path: string): Promise<string> {
  try {
    return await canonicalTarget(path);
  } catch (error) {
    throw new AtomicWriteError(path, error, { replacing: false });
  }
}
