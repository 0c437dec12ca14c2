// What a script asks of the design of presentations that lie in files.
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { compareMasterFingerprints, isExactMasterMatch, masterFingerprints } from './fingerprints.ts';
import { type EffectiveTextStyles, resolveEffectiveTextStyles } from './text-styles.ts';

/** How titles and body text look on the given slides, counted from 1; on all slides when none are given. */
export function textStylesOf(file: Uint8Array, slideNumbers?: readonly number[]): EffectiveTextStyles {
  const parts = new LazyPartMap(file);
  const builder = new PptxBuilder(parts);
  const { slides, theme, dimensions } = parsePptx(parts, { unit: 'pt' });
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
