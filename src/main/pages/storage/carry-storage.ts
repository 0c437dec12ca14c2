// Pages keep small things, such as the width of a pane, under their own address. When a new version of the
// application serves them under another one, what the old address holds moves along.
import { readFile } from 'node:fs/promises';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { Windows } from '#shell/shell.ts';
import { parseStorageEntries, readStorageScript, writeStorageScript } from './page-storage.ts';

type CarryingWindows = Pick<Windows, 'open' | 'run' | 'load' | 'destroy'>;

/** `address` is an empty page beside the application's own; `recordFile` tells the one of the last launch. */
export async function carryPageStorage(
  windows: CarryingWindows,
  address: string,
  recordFile: string,
): Promise<void> {
  const before = await readFile(recordFile, 'utf8').catch(() => undefined);
  if (before === address) return;
  if (before !== undefined) await carryFrom(before, windows, address);
  await writeAtomically(recordFile, address);
}

async function carryFrom(before: string, windows: CarryingWindows, address: string): Promise<void> {
  const window = await windows.open({ address: before });
  try {
    const entries = parseStorageEntries(await windows.run(window, readStorageScript));
    await windows.load(window, address);
    await windows.run(window, writeStorageScript(entries));
  } finally {
    await windows.destroy(window);
  }
}
