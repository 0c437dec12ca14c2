// The families that a font menu lists: those of this machine, and those that the application brings along.
import { kestro } from '#bridge/kestro.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { IPC } from '#shared/channels.ts';

let families: Promise<readonly Choice[]> | undefined;

/** Asks once for each page. */
export function fontFamilies(): Promise<readonly Choice[]> {
  families ??= kestro()
    .request(IPC.fontFamilies, undefined)
    .then(names => names.map(name => ({ value: name, label: name })));
  return families;
}
