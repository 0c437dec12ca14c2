// Tells whether two masters are the same design: the colors and fonts of their themes, then their names.
import { walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { hexOf, parseHex } from '#drawing/colors/color-spaces.ts';
import { readThemeScheme, type ThemeColorSlot, themeColorSlots } from '#drawing/theme/theme-scheme.ts';
import { nativeName } from '#pptx/building/other-decks/part-signature.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { CatalogMaster, PptxBuilder } from '#pptx/building/pptx-builder.ts';

export interface MasterFingerprint {
  readonly masterName: string;
  /** In the master's order. */
  readonly layoutNames: readonly string[];
  readonly themeColors: Readonly<Partial<Record<ThemeColorSlot, string>>>;
  readonly headingFont: string;
  readonly bodyFont: string;
}

/** A master as it is kept, so that its design is known without its file. */
export interface StoredMaster {
  readonly name?: string;
  readonly layouts: readonly { readonly name?: string }[];
  readonly colors?: MasterFingerprint['themeColors'];
  /** The theme's own XML for it. */
  readonly fontScheme?: string;
}

export interface FingerprintOptions {
  readonly slidePath?: string;
  /** From 0. */
  readonly slideIndex?: number;
  readonly catalog?: readonly CatalogMaster[];
  /** All layouts of the master, not only the slide's own. */
  readonly layouts?: 'all';
}

/** Of each master that a presentation has. */
export const masterFingerprints = (builder: PptxBuilder): MasterFingerprint[] =>
  builder.getSlideMasterCatalog().flatMap(master => fingerprintOf(builder, master, master.layouts) ?? []);

/** The first master of a presentation, to be kept. */
export function storedMasterOf(builder: PptxBuilder): StoredMaster | undefined {
  const [master] = builder.getSlideMasterCatalog();
  const theme = master && linkedPart(builder.parts, master.partPath, 'theme');
  if (!theme) return undefined;
  const text = builder.getPartXml(theme)!;
  const fonts = walk(parseLossless(text), 'fontScheme')[0];
  return {
    name: master.name,
    layouts: master.layouts.map(({ name }) => ({ name })),
    colors: readThemeScheme(parseXmlText(text)).colors,
    ...(fonts && { fontScheme: serialize(fonts) }),
  };
}

/** Nothing for a master of which colors or fonts weren't kept. */
export function fingerprintStoredMaster(master: StoredMaster): MasterFingerprint | undefined {
  const { name = '', layouts, colors, fontScheme } = master;
  if (!colors || !fontScheme) return undefined;
  const theme = `<a:theme xmlns:a="${drawing}"><a:themeElements>${fontScheme}</a:themeElements></a:theme>`;
  const { fonts } = readThemeScheme(parseXmlText(theme));
  return {
    masterName: name,
    layoutNames: layouts.flatMap(layout => layout.name ?? []),
    themeColors: colors,
    headingFont: fonts.major.latin,
    bodyFont: fonts.minor.latin,
  };
}

const drawing = 'http://schemas.openxmlformats.org/drawingml/2006/main';

function fingerprintOf(
  builder: PptxBuilder,
  master: CatalogMaster,
  layouts: CatalogMaster['layouts'],
): MasterFingerprint | undefined {
  const theme = linkedPart(builder.parts, master.partPath, 'theme');
  if (!theme) return undefined;
  const { colors, fonts } = readThemeScheme(parseXmlText(builder.getPartXml(theme)!));
  return {
    masterName: master.name,
    layoutNames: layouts.map(({ name }) => name),
    themeColors: colors,
    headingFont: fonts.major.latin,
    bodyFont: fonts.minor.latin,
  };
}

export type MasterComparison =
  | { readonly matches: true; readonly by: 'master-name' | 'layout-name'; readonly name: string }
  | { readonly matches: false; readonly difference: string };

const sameName = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();
/** A copied design counts as the one that it was copied from. */
const sameNativeName = (one: string, other: string) => nativeName(one) === nativeName(other);

function normalizeColor(color: string | undefined): string | undefined {
  const rgb = color === undefined ? undefined : parseHex(color);
  return rgb && hexOf(rgb);
}

/** Two masters with the same colors and fonts are one design when a name ties them together. */
export function compareMasterFingerprints(
  subject: MasterFingerprint,
  other: MasterFingerprint,
): MasterComparison {
  const differs = (difference: string) => ({ matches: false, difference }) as const;
  for (const slot of themeColorSlots) {
    const color = normalizeColor(subject.themeColors[slot]);
    if (color === undefined || color !== normalizeColor(other.themeColors[slot]))
      return differs(`theme colour ${slot}`);
  }
  if (!sameName(subject.headingFont, other.headingFont)) return differs('heading font');
  if (!sameName(subject.bodyFont, other.bodyFont)) return differs('body font');
  if (sameNativeName(subject.masterName, other.masterName))
    return { matches: true, by: 'master-name', name: other.masterName.trim() };
  const layout = other.layoutNames.find(name => subject.layoutNames.some(own => sameNativeName(own, name)));
  return layout === undefined
    ? differs('master and layout names')
    : { matches: true, by: 'layout-name', name: layout.trim() };
}

/** Whether each layout of one master has exactly one counterpart in the other. */
export function isExactMasterMatch(subject: MasterFingerprint, candidate: MasterFingerprint): boolean {
  const comparison = compareMasterFingerprints(subject, candidate);
  return (
    comparison.matches &&
    comparison.by === 'master-name' &&
    subject.layoutNames.every(own => {
      const strict = candidate.layoutNames.filter(name => sameName(own, name));
      const namesakes =
        strict.length > 0 ? strict : candidate.layoutNames.filter(name => sameNativeName(own, name));
      return namesakes.length === 1;
    })
  );
}
