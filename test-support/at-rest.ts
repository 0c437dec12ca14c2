// For tests that say what must not happen: once the work on files is over, it won't happen any more.

/** Settles when nothing of this process reads or writes files, as far as it isn't started later. */
export async function filesAtRest(): Promise<void> {
  const isBusy = () => process.getActiveResourcesInfo().some(name => name.startsWith('FSReq'));
  // One request follows the other within a turn or two.
  for (let quiet = 0; quiet < 20; quiet = isBusy() ? 0 : quiet + 1) await new Promise(setImmediate);
}
