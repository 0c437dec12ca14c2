// How new diagrams look: plain shapes in the first accent color, which the theme gives.

const namespaces =
  'xmlns:dgm="http://schemas.openxmlformats.org/drawingml/2006/diagram" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"';
const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

/**
 * Both parts are written from the same recipe: the strengths go to the style part, the line and
 * fill colors to the color part, and the text color to both.
 */
interface Recipe {
  /** Strengths of line and fill in the theme. */
  readonly line: number;
  /**
   * An index into the theme's fill styles; 0 means no fill, as 0 for `line` means no line.
   */
  readonly fill: number;
  /**
   * Whole color elements rather than names, ready to be put into the markup.
   */
  readonly text: string;
  readonly lineColor: string;
  readonly fillColor: string;
}

/**
 * Tints count in thousandths of a percent, so 60_000 is 60%. Without one, the color stays as the
 * theme has it.
 */
const scheme = (name: string, tint?: number) =>
  tint ? `<a:schemeClr val="${name}"><a:tint val="${tint}"/></a:schemeClr>` : `<a:schemeClr val="${name}"/>`;

const box: Recipe = {
  line: 2,
  fill: 1,
  text: scheme('lt1'),
  lineColor: scheme('lt1'),
  fillColor: scheme('accent1'),
};
/**
 * What follows the spread replaces the values of `box`; the fill strength of 1 and the light text
 * remain.
 */
const arrow: Recipe = {
  ...box,
  line: 0,
  lineColor: scheme('accent1', 60_000),
  fillColor: scheme('accent1', 60_000),
};
/**
 * Nothing is filled behind this text, so it takes the theme's text color instead of the light one
 * meant for accent fills.
 */
const line: Recipe = { ...box, line: 2, fill: 0, text: scheme('tx1'), lineColor: scheme('accent1') };
const plain: Recipe = { ...box, line: 0, fill: 0, text: scheme('tx1') };

/** By the names that layout definitions of all programs have for kinds of shapes. */
const recipes: Readonly<Record<string, Recipe>> = {
  ...Object.fromEntries(
    ['node0', 'lnNode1', 'vennNode1', 'alignNode1', 'node1', 'node2', 'node3', 'node4', 'asst0', 'asst1'].map(
      name => [name, box],
    ),
  ),
  sibTrans2D1: arrow,
  ...Object.fromEntries(
    ['sibTrans1D1', 'parChTrans1D1', 'parChTrans1D2', 'parChTrans1D3', 'parChTrans1D4'].map(name => [
      name,
      line,
    ]),
  ),
  revTx: plain,
  bgShp: { ...box, line: 0, text: scheme('dk1'), fillColor: scheme('accent1', 40_000) },
};

/**
 * Both parts go through here, so they describe the same labels in the same order. A label added to
 * `recipes` reaches both.
 */
const each = (write: (name: string, recipe: Recipe) => string) =>
  Object.entries(recipes)
    .map(([name, recipe]) => write(name, recipe))
    .join('');

/**
 * Stands in the style part as its uniqueId and in the data of new diagrams as qsTypeId; the two
 * must agree for the data to name this style. The same holds for `colorsId` and csTypeId.
 */
export const quickStyleId = 'urn:kestro:diagrams:plain';
export const colorsId = 'urn:kestro:diagrams:accent1';

/**
 * Fills the place of a color in the style's references; the actual line and fill colors are in the
 * color part under the same label.
 */
const zero = '<a:scrgbClr r="0" g="0" b="0"/>';

/** The `styleDef` part. */
export const quickStylePart = `${head}<dgm:styleDef ${namespaces} uniqueId="${quickStyleId}"><dgm:title val=""/><dgm:desc val=""/><dgm:catLst><dgm:cat type="simple" pri="10100"/></dgm:catLst><dgm:scene3d><a:camera prst="orthographicFront"/><a:lightRig rig="threePt" dir="t"/></dgm:scene3d>${each(
  (name, recipe) =>
    `<dgm:styleLbl name="${name}"><dgm:scene3d><a:camera prst="orthographicFront"/><a:lightRig rig="threePt" dir="t"/></dgm:scene3d><dgm:sp3d/><dgm:txPr/><dgm:style><a:lnRef idx="${recipe.line}">${zero}</a:lnRef><a:fillRef idx="${recipe.fill}">${zero}</a:fillRef><a:effectRef idx="0">${zero}</a:effectRef><a:fontRef idx="minor">${recipe.text}</a:fontRef></dgm:style></dgm:styleLbl>`,
)}</dgm:styleDef>`;

/** The `colorsDef` part. */
export const colorsPart = `${head}<dgm:colorsDef ${namespaces} uniqueId="${colorsId}"><dgm:title val=""/><dgm:desc val=""/><dgm:catLst><dgm:cat type="accent1" pri="11200"/></dgm:catLst>${each(
  (name, { fillColor, lineColor, text }) =>
    `<dgm:styleLbl name="${name}"><dgm:fillClrLst meth="repeat">${fillColor}</dgm:fillClrLst><dgm:linClrLst meth="repeat">${lineColor}</dgm:linClrLst><dgm:effectClrLst/><dgm:txLinClrLst/><dgm:txFillClrLst meth="repeat">${text}</dgm:txFillClrLst><dgm:txEffectClrLst/></dgm:styleLbl>`,
)}</dgm:colorsDef>`;
