// Opens documents of which some part is damaged: people want their text, even where its styles are lost.
import { PartCrcError } from '#core/part/errors.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import type { OfficePackage } from './office-package.ts';

/**
 * Whether the work that failed can be tried again, since the part that it failed on now reads as far as it can. The
 * parts in `needed` have to be whole: without them there is no document.
 */
export function readsAroundDamage(pkg: OfficePackage, error: unknown, needed: readonly string[]): boolean {
  const isDamage = error instanceof MalformedXmlError || error instanceof PartCrcError;
  if (!isDamage || error.part === undefined || needed.includes(pkg.partName(error.part))) return false;
  return pkg.readDamaged(error.part);
}

/** What `read` gives, once every part that it fails on but can do without reads as far as it can. */
export function readAroundDamage<T>(pkg: OfficePackage, needed: readonly string[], read: () => T): T {
  for (;;) {
    try {
      return read();
    } catch (error) {
      if (!readsAroundDamage(pkg, error, needed)) throw error;
    }
  }
}
