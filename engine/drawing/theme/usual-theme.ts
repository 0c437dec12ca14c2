// The theme of new documents, and of those without one: twelve colors, two fonts, and the fills, lines and effects that
// styles count through.

const drawingNamespace = 'http://schemas.openxmlformats.org/drawingml/2006/main';

/**
 * The names become elements in the order they stand here, which is the order the schema wants.
 * Each slot needs its entry, as `writeColors` passes over a slot whose element the theme lacks.
 */
const colors: Readonly<Record<string, string>> = {
  dk1: '<a:sysClr val="windowText" lastClr="000000"/>',
  lt1: '<a:sysClr val="window" lastClr="FFFFFF"/>',
  dk2: rgb('44546A'),
  lt2: rgb('E7E6E6'),
  accent1: rgb('4472C4'),
  accent2: rgb('ED7D31'),
  accent3: rgb('A5A5A5'),
  accent4: rgb('FFC000'),
  accent5: rgb('5B9BD5'),
  accent6: rgb('70AD47'),
  hlink: rgb('0563C1'),
  folHlink: rgb('954F72'),
};

/**
 * Has to stay a function declaration: `colors` calls it further up while the module loads, where a
 * const would not be set yet.
 */
function rgb(value: string): string {
  return `<a:srgbClr val="${value}"/>`;
}

/** `beside` has the letters that are written from right to left. */
const font = (name: string, beside: string) =>
  `<a:latin typeface="${name}"/><a:ea typeface=""/><a:cs typeface=""/>${['Arab', 'Hebr']
    .map(script => `<a:font script="${script}" typeface="${beside}"/>`)
    .join('')}`;
/**
 * `phClr` stands for the color that a style is used with, so one fill serves whatever color a
 * shape picks. The lines below are filled with it too.
 */
const solid = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>';

/** Each stop: place, then the changes of the color that the fill is used with. */
function gradient(
  stops: readonly (readonly [place: number, changes: Readonly<Record<string, number>>])[],
): string {
  const each = stops.map(([place, changes]) => {
    // Changes are written in the order of the record's fields. Values are thousandths of a
    // percent, so a `lumMod` of 110000 is 110%.
    const inside = Object.entries(changes).map(([name, value]) => `<a:${name} val="${value}"/>`);
    return `<a:gs pos="${place}"><a:schemeClr val="phClr">${inside.join('')}</a:schemeClr></a:gs>`;
  });
  // Angles count in 60000ths of a degree: 5400000 is 90 degrees, so the stops run from top to
  // bottom.
  return `<a:gradFill rotWithShape="1"><a:gsLst>${each.join('')}</a:gsLst><a:lin ang="5400000" scaled="0"/></a:gradFill>`;
}

/**
 * Second of the three fills, after `solid` and before `strong`. Styles name a fill by its place,
 * so the order in the list must stay.
 */
const subtle = gradient([
  [0, { lumMod: 110000, satMod: 105000, tint: 67000 }],
  [50000, { lumMod: 105000, satMod: 103000, tint: 73000 }],
  [100000, { lumMod: 105000, satMod: 109000, tint: 81000 }],
]);
const strong = gradient([
  [0, { satMod: 103000, lumMod: 102000, tint: 94000 }],
  [50000, { satMod: 110000, lumMod: 100000, shade: 100000 }],
  [100000, { lumMod: 99000, satMod: 120000, shade: 78000 }],
]);
const background = gradient([
  [0, { tint: 93000, satMod: 150000, shade: 98000, lumMod: 102000 }],
  [50000, { tint: 98000, satMod: 130000, shade: 90000, lumMod: 103000 }],
  [100000, { shade: 63000, satMod: 120000 }],
]);
/**
 * Widths are in EMU, 12700 to a point: 6350, 12700 and 19050 give lines of 0.5, 1 and 1.5 points.
 */
const line = (width: number) =>
  `<a:ln w="${width}" cap="flat" cmpd="sng" algn="ctr">${solid}<a:prstDash val="solid"/><a:miter lim="800000"/></a:ln>`;
/**
 * Fills the first two places of the effect list; without them the shadow would no longer be the
 * third that styles count to.
 */
const noEffect = '<a:effectStyle><a:effectLst/></a:effectStyle>';
const shadow =
  '<a:effectStyle><a:effectLst><a:outerShdw blurRad="57150" dist="19050" dir="5400000" algn="ctr" rotWithShape="0"><a:srgbClr val="000000"><a:alpha val="63000"/></a:srgbClr></a:outerShdw></a:effectLst></a:effectStyle>';

/** The whole part, without the head of all XML parts. */
export const usualTheme = `<a:theme xmlns:a="${drawingNamespace}" name="Office Theme"><a:themeElements><a:clrScheme name="Office">${Object.entries(
  colors,
)
  .map(([name, color]) => `<a:${name}>${color}</a:${name}>`)
  .join(
    '',
  )}</a:clrScheme><a:fontScheme name="Office"><a:majorFont>${font('Calibri Light', 'Times New Roman')}</a:majorFont><a:minorFont>${font('Calibri', 'Arial')}</a:minorFont></a:fontScheme><a:fmtScheme name="Office"><a:fillStyleLst>${solid}${subtle}${strong}</a:fillStyleLst><a:lnStyleLst>${line(6350)}${line(12700)}${line(19050)}</a:lnStyleLst><a:effectStyleLst>${noEffect}${noEffect}${shadow}</a:effectStyleLst><a:bgFillStyleLst>${solid}<a:solidFill><a:schemeClr val="phClr"><a:tint val="95000"/><a:satMod val="170000"/></a:schemeClr></a:solidFill>${background}</a:bgFillStyleLst></a:fmtScheme></a:themeElements><a:objectDefaults/><a:extraClrSchemeLst/></a:theme>`;
