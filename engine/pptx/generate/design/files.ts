// What a script asks of the design of presentations that lie in files.
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import {
  compareMasterFingerprints,
  fingerprintStoredMaster,
  isExactMasterMatch,
  masterFingerprints,
  type StoredMaster,
  storedMasterOf,
} from './fingerprints.ts';
import { type EffectiveTextStyles, resolveEffectiveTextStyles } from './text-styles.ts';

/** How titles and body text look on the given slides, counted from 1; on all slides when none are given. */
export function textStylesOf(file: Uint8Array, slideNumbers?: readonly number[]): EffectiveTextStyles {
  const parts = new LazyPartMap(file);
  const builder = new PptxBuilder(parts);
  const { slides, theme, dimensions } = parsePptx(parts);
  const wanted = slides.filter(({ index }) => slideNumbers?.includes(index + 1) ?? true);
  return resolveEffectiveTextStyles({
    slides: wanted.map(({ index, sldId, partPath, shapes }) => ({
      id: sldId ?? index,
      slideNumber: index + 1,
      shapes,
      xml: builder.getPartXml(partPath) ?? '',
    })),
    theme,
    slideHeight: dimensions.height,
  });
}

/** Of a presentation whose design is to be known again; nothing for one without a master. */
export const storedDesign = (file: Uint8Array): StoredMaster | undefined =>
  storedMasterOf(new PptxBuilder(new LazyPartMap(file)));

/** The names of the kept designs that are the one of a presentation, those with the same layouts first. */
export function knownDesigns(
  file: Uint8Array,
  known: readonly { readonly name: string; readonly master: StoredMaster }[],
): readonly string[] {
  const subject = masterFingerprints(new PptxBuilder(new LazyPartMap(file)))[0];
  if (!subject) return [];
  const fits = known.flatMap(({ name, master }) => {
    const kept = fingerprintStoredMaster(master);
    if (!kept || !compareMasterFingerprints(subject, kept).matches) return [];
    return [{ name, isExact: isExactMasterMatch(subject, kept) }];
  });
  return fits.toSorted((one, other) => Number(other.isExact) - Number(one.isExact)).map(({ name }) => name);
}

export interface DesignComparison {
  /** Whether slides of the one are at home in the other. */
  readonly same: boolean;
  /** Each layout has its counterpart, too. */
  readonly exact: boolean;
  /** What ties the designs together, or the first thing in which they differ. */
  readonly because: string;
}

/** Compares the first design of a presentation with those of another. */
export function compareDesigns(file: Uint8Array, other: Uint8Array): DesignComparison {
  const of = (bytes: Uint8Array) => masterFingerprints(new PptxBuilder(new LazyPartMap(bytes)));
  const [subject] = of(file);
  const candidates = of(other);
  if (!subject || candidates.length === 0) return { same: false, exact: false, because: 'no slide master' };
  const compared = candidates.map(candidate => ({
    candidate,
    comparison: compareMasterFingerprints(subject, candidate),
  }));
  const best = compared.find(({ comparison }) => comparison.matches) ?? compared[0]!;
  const { comparison } = best;
  const because = comparison.matches ? `${comparison.by} “${comparison.name}”` : comparison.difference;
  return { same: comparison.matches, exact: isExactMasterMatch(subject, best.candidate), because };
}
