// Looks for pictures: each a form, a line and effects together.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { tr } from '#types/tr.ts';
import { noEffects, reflectionBelow, shadow } from './effects.ts';
import { formatSelected } from './look-commands.ts';

/**
 * A style that leaves out `form` is a plain rectangle. `formatOf` and `sampleOf` each fill in that
 * default, so change it in both or the tile stops matching what gets applied.
 */
interface PictureStyle {
  readonly label: string;
  readonly form?: 'rect' | 'roundRect' | 'ellipse' | 'snip2DiagRect' | 'round2DiagRect';
  /** Nothing for a picture without a line. */
  readonly line?: FormatChange['outline'];
  readonly effects?: FormatChange;
}

const frame = (color: string, widthPt: number, compound: 'sng' | 'dbl' | 'thickThin' = 'sng') =>
  ({ color, widthPt, compound, dashStyle: 'solid', lineJoin: 'miter' }) as const;

const soft = { shadow: shadow(45, 3, 8) };

/**
 * A style's position is its command value: `pictureStyleChoices` writes the index as text and
 * `run` reads it back, so '3' is Wide Black Frame. Reordering shifts both sides together.
 */
const styles: readonly PictureStyle[] = [
  { label: tr('Plain') },
  { label: tr('White Frame'), line: frame('#FFFFFF', 7), effects: soft },
  { label: tr('Black Frame'), line: frame('#000000', 6) },
  { label: tr('Wide Black Frame'), line: frame('#000000', 15) },
  { label: tr('Double Frame'), line: frame('#000000', 9, 'thickThin') },
  { label: tr('Shadow'), effects: { shadow: shadow(45, 5, 10) } },
  { label: tr('Shadow Around'), effects: { shadow: shadow(0, 0, 15) } },
  { label: tr('Rounded, with Reflection'), form: 'roundRect', effects: { reflection: reflectionBelow } },
  { label: tr('Soft Edges'), effects: { softEdgeRadiusPt: 9 } },
  { label: tr('Oval'), form: 'ellipse', line: frame('#000000', 5) },
  { label: tr('Soft Oval'), form: 'ellipse', effects: { softEdgeRadiusPt: 9 } },
  { label: tr('Cut Corners'), form: 'snip2DiagRect', line: frame('#FFFFFF', 7), effects: soft },
  { label: tr('Round Corners'), form: 'round2DiagRect', line: frame('#FFFFFF', 7), effects: soft },
];

/**
 * `noEffects` comes first so that the style's own effects override its entries. A style without a
 * line asks for none explicitly, which replaces a frame from an earlier style instead of leaving
 * it.
 */
const formatOf = ({ form = 'rect', line, effects }: PictureStyle): FormatChange => ({
  ...noEffects,
  ...effects,
  autoShapeType: form,
  outline: line ?? { none: true },
});

/**
 * Outlines within the sample's 48 by 32 view box. They span 8 to 40 across and 5 to 23 down, which
 * leaves room for thick lines, the shadow and the start of a reflection.
 */
const forms: Readonly<Record<NonNullable<PictureStyle['form']>, string>> = {
  rect: 'M8 5H40V23H8Z',
  roundRect: 'M12 5H36Q40 5 40 9V19Q40 23 36 23H12Q8 23 8 19V9Q8 5 12 5Z',
  ellipse: 'M8 14A16 9 0 0 1 40 14A16 9 0 0 1 8 14Z',
  snip2DiagRect: 'M8 5H35L40 10V23H13L8 18Z',
  round2DiagRect: 'M14 5H40V17Q40 23 34 23H8V11Q8 5 14 5Z',
};

/** A hill under the sky, with the style's form and line; effects are only hinted at. */
function sampleOf({ form = 'rect', line, effects = {} }: PictureStyle): string {
  const path = `<path d="${forms[form]}"`;
  // A third of the real width, at most 4: 7 pt is drawn about 2.3 wide, while 15 pt would give 5
  // and is cut to 4.
  const width = Math.min(4, (line?.widthPt ?? 0) / 3);
  const edge = line ? `${path} fill="none" stroke="${line.color}" stroke-width="${width}"/>` : '';
  const cast = effects.shadow
    ? `${path} fill="#0006" stroke="#0003" stroke-width="4" transform="translate(1 2)"/>`
    : '';
  const blur = effects.softEdgeRadiusPt ? ' filter="url(#b)"' : '';
  const mirror = effects.reflection
    ? `${path} fill="#7fb2e5" opacity=".35" transform="translate(0 19)"/>`
    : '';
  // Two stops at the same offset make a hard edge instead of a blend: sky above 60% of the height,
  // hill below.
  const defs =
    '<defs><linearGradient id="s" x2="0" y2="1"><stop offset=".6" stop-color="#7fb2e5"/><stop offset=".6" stop-color="#5c9a4a"/></linearGradient><filter id="b"><feGaussianBlur stdDeviation="1.6"/></filter></defs>';
  // Later elements paint over earlier ones, so shadow and reflection lie under the picture and the
  // line on top.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 32" width="48" height="32">${defs}${cast}${mirror}${path} fill="url(#s)"${blur}/>${edge}</svg>`;
}

/** What the gallery shows. */
export const pictureStyleChoices: readonly Choice[] = styles.map((style, index) => ({
  value: String(index),
  label: style.label,
  picture: `data:image/svg+xml,${encodeURIComponent(sampleOf(style))}`,
}));

export const pictureStyleTable = commandTable(
  (editor: ObjectEditor) => {
    const selected = editor.selected();
    // `every` is true for an empty list, hence the length check. One object of another kind
    // disables the command.
    const arePictures = selected.length > 0 && selected.every(({ kind }) => kind === 'picture');
    return { editor, enabled: arePictures && !editor.readOnly };
  },
  [
    {
      id: 'picture.style',
      label: tr('Picture Styles'),
      icon: 'ImageSparkle',
      run({ editor }, value = '') {
        // `Number('')` is 0 and would pick the first style; NaN finds none, so a missing value
        // does nothing.
        const style = styles[Number(value || Number.NaN)];
        if (style) formatSelected(editor, tr('Picture Style'), formatOf(style));
      },
    },
  ],
);
