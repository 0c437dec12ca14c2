// Pages keep small things, such as the width of a pane, under their own address. When a new version of the
// application serves them under another one, what the old address holds moves along.
import { readFile } from 'node:fs/promises';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { Schemes, WindowId, Windows } from '#shell/shell.ts';
import { parseStorageEntries, readStorageScript, writeStorageScript } from './page-storage.ts';

interface CarryingShell {
  readonly windows: Pick<Windows, 'open' | 'run' | 'load' | 'destroy'>;
  readonly schemes: Pick<Schemes, 'handle'>;
}

const carriedWithinMs = 10_000;

/**
 * `address` is an empty page beside the application's own; `recordFile` tells the one of the last launch. It never
 * fails, since nobody would give up the application for the width of a pane. The answered call ends it, and belongs
 * after the first window: the browser would end with the only one.
 */
export async function carryPageStorage(
  shell: CarryingShell,
  address: string,
  recordFile: string,
  withinMs = carriedWithinMs,
): Promise<() => Promise<void>> {
  const before = await readFile(recordFile, 'utf8').catch(() => undefined);
  if (before === address) return async () => {};
  const used = Promise.withResolvers<WindowId | undefined>();
  try {
    // A file that was cut short names no address.
    if (before && schemeOf(before)) await carryFrom(before, shell, address, used.resolve, withinMs);
  } catch (error) {
    console.warn(`[kestro] What pages kept at ${before} stays there`, error);
  }
  used.resolve(undefined);
  await writeAtomically(recordFile, address).catch(error => console.warn(`[kestro] ${recordFile}`, error));
  return async () => {
    const window = await used.promise;
    if (window !== undefined) await shell.windows.destroy(window);
  };
}

const schemeOf = (address: string): string | undefined =>
  /^([a-z][a-z0-9-]*):\/\/[a-z0-9][a-z0-9.-]*\/[^\s]*$/i.exec(address)?.[1]?.toLowerCase();

async function carryFrom(
  before: string,
  { windows, schemes }: CarryingShell,
  address: string,
  made: (window: WindowId) => void,
  withinMs: number,
): Promise<void> {
  const scheme = schemeOf(before)!;
  if (scheme !== schemeOf(address)) schemes.handle(scheme, emptyPage);
  const late = Promise.withResolvers<never>();
  let tooLate: NodeJS.Timeout | undefined;
  const carry = async () => {
    const window = await windows.open({
      address: before,
      made: id => {
        made(id);
        tooLate = setTimeout(() => late.reject(new Error('The address does not answer.')), withinMs);
      },
    });
    const entries = parseStorageEntries(await windows.run(window, readStorageScript));
    await windows.load(window, address);
    await windows.run(window, writeStorageScript(entries));
  };
  await Promise.race([carry(), late.promise]).finally(() => clearTimeout(tooLate));
}

/** Nothing else is served at an address of former versions. */
const emptyPage = () => ({ status: 200, headers: { 'Content-Type': 'text/html' }, body: '<!doctype html>' });
