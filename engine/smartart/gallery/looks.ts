// How diagrams can look: styles say how strong fills, lines and shadows are, and sets of colors which of the theme's they
// take. Definitions of all programs name kinds of shapes by the same words.
import { tr } from '#types/tr.ts';

export interface DiagramLook {
  readonly id: string;
  readonly label: string;
  readonly category: string;
  /** The part that files hold of it. */
  readonly definition: string;
}

/**
 * Both kinds of definition put these on their root element, since the `dgm:` and `a:` prefixes
 * used throughout the joined strings mean nothing without them.
 */
const namespaces =
  'xmlns:dgm="http://schemas.openxmlformats.org/drawingml/2006/diagram" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"';

/** What a kind of shape is for. */
type Role = 'node' | 'overlap' | 'picture' | 'arrow' | 'line' | 'outlined' | 'pale' | 'ground' | 'text';

/**
 * Both ends are included, hence the added 1: `numbered('node', 0, 4)` gives the five names from
 * `node0` to `node4`.
 */
const numbered = (stem: string, from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) => `${stem}${from + at}`);

/**
 * Each name stands under one role only. `forEachName` writes a label for each entry, so a name
 * listed twice would be defined twice in the same definition, perhaps differently.
 */
const names: Readonly<Record<Role, readonly string[]>> = {
  node: ['lnNode1', 'alignNode1', ...numbered('node', 0, 4), ...numbered('asst', 0, 4), 'dkBgShp'],
  overlap: ['vennNode1'],
  picture: ['fgImgPlace1', 'alignImgPlace1', 'bgImgPlace1'],
  arrow: ['sibTrans2D1', 'fgSibTrans2D1', 'bgSibTrans2D1', ...numbered('parChTrans2D', 1, 4)],
  line: ['sibTrans1D1', 'callout', ...numbered('parChTrans1D', 1, 4)],
  outlined: [
    ...numbered('fgAcc', 0, 4),
    ...['conFgAcc1', 'alignAcc1', 'trAlignAcc1', 'bgAcc1', 'solidFgAcc1', 'solidAlignAcc1', 'solidBgAcc1'],
  ],
  pale: ['fgAccFollowNode1', 'alignAccFollowNode1', 'bgAccFollowNode1'],
  ground: ['bgShp', 'trBgShp', 'fgShp'],
  text: ['revTx'],
};

/**
 * Labels follow the order of `names` and are joined with nothing between them, so `write` has to
 * return a complete element.
 */
const forEachName = (write: (name: string, role: Role) => string): string =>
  (Object.keys(names) as Role[]).flatMap(role => names[role].map(name => write(name, role))).join('');

/**
 * Indexes into the theme's own lists of line, fill and effect styles, where 0 takes none of them.
 * They are upper bounds for a look: `style` sets some to 0 depending on the role.
 */
interface StyleRecipe {
  readonly line: number;
  readonly fill: number;
  readonly effect: number;
}

/**
 * Fills the color slot of each line, fill and effect reference alike. A style varies only the
 * indexes and the color of letters; the lists of colors come from `colors`.
 */
const nothing = '<a:scrgbClr r="0" g="0" b="0"/>';
const scene =
  '<dgm:scene3d><a:camera prst="orthographicFront"/><a:lightRig rig="threePt" dir="t"/></dgm:scene3d>';

function style(name: string, label: string, category: string, recipe: StyleRecipe): DiagramLook {
  // The same id is returned and written as `uniqueId`, so what a caller looks up matches what the
  // definition says of itself.
  const id = `urn:kestro:diagrams:style:${name}`;
  const labels = forEachName((kind, role) => {
    const isFlat = role === 'text' || role === 'line';
    const line = role === 'text' || role === 'arrow' || role === 'ground' ? 0 : recipe.line;
    const [fill, effect] = isFlat ? [0, 0] : [recipe.fill, recipe.effect];
    // Nodes and arrows are filled with the color itself or a tint of it, so their letters are
    // light; the other roles get dark ones.
    const ink = role === 'node' || role === 'arrow' ? 'lt1' : 'dk1';
    const references = `<a:lnRef idx="${line}">${nothing}</a:lnRef><a:fillRef idx="${fill}">${nothing}</a:fillRef><a:effectRef idx="${effect}">${nothing}</a:effectRef><a:fontRef idx="minor"><a:schemeClr val="${ink}"/></a:fontRef>`;
    return `<dgm:styleLbl name="${kind}">${scene}<dgm:sp3d/><dgm:txPr/><dgm:style>${references}</dgm:style></dgm:styleLbl>`;
  });
  // The translated label stays out of the XML, whose title is empty, so a definition doesn't
  // depend on the language.
  return {
    id,
    label,
    category,
    definition: `<dgm:styleDef ${namespaces} uniqueId="${id}"><dgm:title val=""/><dgm:desc val=""/><dgm:catLst><dgm:cat type="${category}" pri="10100"/></dgm:catLst>${scene}${labels}</dgm:styleDef>`,
  };
}

/** The first is that of new diagrams. */
export const diagramStyles: readonly DiagramLook[] = [
  style('plain', tr('Plain'), 'simple', { line: 2, fill: 1, effect: 0 }),
  style('flat', tr('Without Outlines'), 'simple', { line: 0, fill: 1, effect: 0 }),
  // The second fill of most themes is too pale for light letters.
  style('shaded', tr('Shaded'), 'simple', { line: 1, fill: 3, effect: 1 }),
  style('raised', tr('Raised'), 'simple', { line: 0, fill: 3, effect: 2 }),
  style('strong', tr('Strong'), 'simple', { line: 3, fill: 3, effect: 3 }),
];

const scheme = (name: string, ...changes: readonly string[]) =>
  changes.length > 0
    ? `<a:schemeClr val="${name}">${changes.join('')}</a:schemeClr>`
    : `<a:schemeClr val="${name}"/>`;
/**
 * The format counts in thousandths of a percent: 50 becomes `50000`.
 */
const change = (name: 'tint' | 'alpha' | 'shade', percent: number) => `<a:${name} val="${percent * 1000}"/>`;

/** Fill, line and text of a shape in one color of the theme. */
const inks: Readonly<Record<Role, (accent: string) => readonly [fill: string, line: string, text: string]>> =
  {
    node: accent => [scheme(accent), scheme('lt1'), scheme('lt1')],
    // Half transparent, so that shapes lying over each other stay visible where they cross.
    overlap: accent => [scheme(accent, change('alpha', 50)), scheme('lt1'), scheme('tx1')],
    picture: accent => [scheme(accent, change('tint', 50)), scheme('lt1'), scheme('lt1')],
    arrow: accent => [scheme(accent, change('tint', 60)), scheme(accent, change('tint', 60)), scheme('lt1')],
    line: accent => [scheme(accent), scheme(accent), scheme('tx1')],
    // The accent goes to the line here, while the fill is the theme's light color, nearly opaque.
    outlined: accent => [scheme('lt1', change('alpha', 90)), scheme(accent), scheme('dk1')],
    pale: accent => [
      scheme(accent, change('alpha', 90), change('tint', 40)),
      scheme(accent, change('alpha', 90), change('tint', 40)),
      scheme('dk1'),
    ],
    ground: accent => [scheme(accent, change('tint', 40)), scheme(accent), scheme('dk1')],
    // Fill and line are there but fully transparent. The accent is ignored, so several accents
    // give equal entries, which `colors` reduces to one.
    text: () => [scheme('lt1', change('alpha', 0)), scheme('dk1', change('alpha', 0)), scheme('tx1')],
  };

export interface DiagramColors extends DiagramLook {
  /** The theme's colors that its shapes take in turns. */
  readonly accents: readonly string[];
}

/**
 * Asks the role's entry in `inks` for each accent, then turns the results into one list each for
 * fills, lines and text.
 */
function colors(name: string, label: string, category: string, accents: readonly string[]): DiagramColors {
  const id = `urn:kestro:diagrams:colors:${name}`;
  const labels = forEachName((kind, role) => {
    const all = accents.map(inks[role]);
    // `at` picks from the triple: 0 fill, 1 line, 2 text. The set drops equal entries but keeps
    // their order: for nodes, five accents give five fills but a single light line color. With
    // `repeat`, shapes beyond the end of a list start it again.
    const list = (element: string, at: number) =>
      `<dgm:${element} meth="repeat">${[...new Set(all.map(each => each[at]))].join('')}</dgm:${element}>`;
    return `<dgm:styleLbl name="${kind}">${list('fillClrLst', 0)}${list('linClrLst', 1)}<dgm:effectClrLst/><dgm:txLinClrLst/>${list('txFillClrLst', 2)}<dgm:txEffectClrLst/></dgm:styleLbl>`;
  });
  return {
    id,
    label,
    category,
    accents,
    definition: `<dgm:colorsDef ${namespaces} uniqueId="${id}"><dgm:title val=""/><dgm:desc val=""/><dgm:catLst><dgm:cat type="${category}" pri="11200"/></dgm:catLst>${labels}</dgm:colorsDef>`,
  };
}

/** The first is that of new diagrams. */
export const diagramColors: readonly DiagramColors[] = [
  ...[1, 2, 3, 4, 5, 6].map(number =>
    colors(`accent${number}`, tr('Accent {number}', { number }), `accent${number}`, [`accent${number}`]),
  ),
  colors(
    'colorful',
    tr('Colorful'),
    'colorful',
    [2, 3, 4, 5, 6].map(number => `accent${number}`),
  ),
  colors('dark', tr('Dark'), 'mainScheme', ['dk2']),
];
