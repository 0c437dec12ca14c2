// OpenType features that a run asks for.
import { attr, attrIfAny, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { isOn } from '#docx/read/markup.ts';

/**
 * Merges the OpenType settings of a run over the inherited ones and writes the result as a CSS
 * feature list. Merging keeps a setting that is absent apart from one that is present but empty,
 * and the writer drops what it can't express. The opacity conversion for text effects is
 * independent of both.
 */
export interface Typography {
  readonly ligatures?: string;
  readonly numForm?: string;
  readonly numSpacing?: string;
  /**
   * Can hold NaN for a set without a readable id; `openTypeFeatures` leaves it out.
   */
  readonly stylisticSets?: readonly number[];
  readonly contextualAlternates?: boolean;
}

/** The run's typography over what it inherits; `base` itself when the run sets none. */
export function runTypography(props: XmlNode | undefined, base: Typography): Typography {
  // Undefined means that the element is absent and the setting is inherited. An element without
  // `val` counts as set: a bare `ligatures` gives "none" and so overrides the base.
  const value = (name: string, missing: string) => {
    const node = child(props, name);
    return node && (attrIfAny(node, 'val') ?? missing);
  };
  const ligatures = value('ligatures', 'none');
  const numForm = value('numForm', 'default');
  const numSpacing = value('numSpacing', 'default');
  const sets = child(props, 'stylisticSets');
  const alternates = child(props, 'cntxtAlts');
  if ([ligatures, numForm, numSpacing, sets, alternates].every(each => each === undefined)) return base;
  return {
    ...base,
    ...(ligatures !== undefined && { ligatures }),
    ...(numForm !== undefined && { numForm }),
    ...(numSpacing !== undefined && { numSpacing }),
    ...(sets && {
      stylisticSets: children(sets, 'styleSet')
        .filter(isOn)
        .map(set => numberAttr(set, 'id', Number.NaN)),
    }),
    ...(alternates && { contextualAlternates: isOn(alternates) }),
  };
}

const LIGATURE_FEATURES = [
  ['standard', 'liga'],
  ['contextual', 'clig'],
  ['historical', 'hlig'],
  ['discretional', 'dlig'],
] as const;

/** The features as a CSS `font-feature-settings` value. */
export function openTypeFeatures(typography: Typography): string {
  const { ligatures, numForm, numSpacing, stylisticSets = [], contextualAlternates } = typography;
  const features: string[] = [];
  const set = (tag: string, on: boolean) => features.push(`"${tag}" ${on ? 1 : 0}`);
  if (ligatures !== undefined) {
    // Kinds are found as parts of the value: "standardContextual" turns `liga` and `clig` on,
    // `hlig` and `dlig` off. "none" contains no kind, so all four are written as 0.
    const asked = ligatures.toLowerCase();
    for (const [kind, tag] of LIGATURE_FEATURES) set(tag, asked === 'all' || asked.includes(kind));
  }
  if (numForm === 'lining') set('lnum', true);
  if (numForm === 'oldStyle') set('onum', true);
  if (numSpacing === 'proportional') set('pnum', true);
  if (numSpacing === 'tabular') set('tnum', true);
  for (const number of stylisticSets) {
    // OpenType defines `ss01` to `ss20`, with two digits, so 5 becomes `ss05`.
    if (Number.isInteger(number) && number >= 1 && number <= 20) {
      set(`ss${String(number).padStart(2, '0')}`, true);
    }
  }
  // Browsers apply `calt` by default, so it has to be turned off explicitly; unset counts as off.
  if (contextualAlternates !== true) set('calt', false);
  return features.join(', ');
}

/** A text fill with the transparency that Word stores turned into the opacity that DrawingML readers expect. */
export function w14Opacity(node: XmlNode): XmlNode {
  if (node.name === 'alpha') {
    // The fallback "x" gives NaN, so an `alpha` without a value stays as it is. A stored 40000
    // becomes 60000; a second pass would turn it back, so convert each tree once.
    const transparency = Number(attr(node, 'val', 'x'));
    if (!Number.isFinite(transparency)) return node;
    return { ...node, attributes: { ...node.attributes, val: String(100000 - transparency) } };
  }
  return node.children.length === 0 ? node : { ...node, children: node.children.map(w14Opacity) };
}
