// A document's styles, theme and lists, as everything that is read of it takes them.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import { embeddedFontKeysOf } from './fonts/embedded-font-keys.ts';
import type { FontFallbacks } from './fonts/word-font.ts';
import { decodePictureBullet } from './numbering/lists/picture-bullets.ts';
import { NumberingResolver } from './numbering/lists/resolver.ts';
import { RunLooks } from './runs/run-look.ts';
import { StyleResolver } from './styles/style-resolver.ts';
import { readTheme, wordTheme } from './styles/theme.ts';

/** The document that a story belongs to: the one that is read, or one embedded in it. */
export interface DocumentScope {
  readonly pkg: OfficePackage;
  /** The main part. */
  readonly part: string;
  readonly styles: StyleResolver;
  readonly looks: RunLooks;
  readonly numbering: NumberingResolver;
}

/** The root of a part that another one relates to by kind; nothing when it has none. */
export function relatedRoot(pkg: OfficePackage, part: string, kind: string): XmlNode | undefined {
  const name = pkg.related(part, kind);
  return name !== undefined && pkg.has(name) ? pkg.xml(name) : undefined;
}

export function documentScope(
  pkg: OfficePackage,
  part: string,
  withFontFallbacks: FontFallbacks,
  last?: Pick<DocumentScope, 'styles' | 'looks'>,
): DocumentScope {
  const { styles, looks } = last ?? documentLooks(pkg, part, withFontFallbacks);
  const numberingPart = pkg.related(part, 'numbering');
  const numbering = new NumberingResolver(relatedRoot(pkg, part, 'numbering'), styles.root, {
    markerFont: (base, props) => looks.of(styles.labelFont(base, props)).font,
    pictureBullet: id =>
      numberingPart === undefined ? undefined : decodePictureBullet(pkg, numberingPart, id),
  });
  return { pkg, part, styles, looks, numbering };
}

/** The document's styles, which hold no package: they may outlive the version that they were read from. */
function documentLooks(pkg: OfficePackage, part: string, withFontFallbacks: FontFallbacks) {
  const theme = themeOf(pkg, part);
  const keys = embeddedFontKeysOf(pkg, part);
  const styles = new StyleResolver(relatedRoot(pkg, part, 'styles'), theme, font => {
    const embedded = keys[font.family.toLowerCase()];
    return withFontFallbacks(embedded ? { ...font, embeddedFontKeys: embedded } : font);
  });
  return { styles, looks: new RunLooks(styles) };
}

/** The document's theme, in the language that its settings or defaults give East Asian text. */
function themeOf(pkg: OfficePackage, part: string) {
  const settings = relatedRoot(pkg, part, 'settings');
  const defaults = child(child(child(relatedRoot(pkg, part, 'styles'), 'docDefaults'), 'rPrDefault'), 'rPr');
  const language =
    attrIfAny(child(settings, 'themeFontLang'), 'eastAsia') ?? attrIfAny(child(defaults, 'lang'), 'eastAsia');
  return wordTheme(readTheme(relatedRoot(pkg, part, 'theme')), language);
}
