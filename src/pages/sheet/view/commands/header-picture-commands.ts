// Pictures in headers and footers.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button } from '#pages/shared/commands/ribbon-controls.ts';
import { choicesOf, type FormField, type FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { type PickedPicture, pickPicture } from '#pages/shared/pictures/picked-pictures.ts';
import type { AskedHeaderPictures, PlacedHeaderPicture } from '#pages/sheet/worker/actions/printing.ts';
import { tr } from '#types/tr.ts';
import type { HeaderPictureChange } from '#xlsx/edit/page-setup/place-header-picture.ts';
import type { HeaderCode, Section } from '#xlsx/print/headers/header-codes.ts';
import { editable, type SheetNow } from './command-list.ts';

/**
 * Lets somebody insert, replace, resize, crop or remove the picture at one place of a header or
 * footer, a place being a text and a part of it. The client first tells which pictures exist and
 * how large the paper is; from this a single form is built, holding the fields of every picture
 * but showing those of the chosen place. On OK, the values are turned into one request to the
 * client. The field ids made by `idOf` tie the two halves together: whatever builds a field and
 * whatever reads it must use the same id.
 */
const texts: readonly (readonly [HeaderCode, string])[] = [
  ['oddHeader', tr('Header')],
  ['oddFooter', tr('Footer')],
  ['firstHeader', tr('Header of the first page')],
  ['firstFooter', tr('Footer of the first page')],
  ['evenHeader', tr('Header of even pages')],
  ['evenFooter', tr('Footer of even pages')],
];

const sections: readonly (readonly [Section, string])[] = [
  ['left', tr('Left')],
  ['center', tr('Center')],
  ['right', tr('Right')],
];

const sides = [
  ['left', tr('Crop Left')],
  ['right', tr('Crop Right')],
  ['top', tr('Crop Top')],
  ['bottom', tr('Crop Bottom')],
] as const;

async function openHeaderPicture({ view, client }: SheetNow): Promise<void> {
  const asked = await client.run('headerPicturesToAsk');
  const { pictures, paper } = asked;
  const [first] = pictures;
  const start = { text: first?.name ?? 'oddHeader', section: first?.section ?? 'center' };
  // `values` may lack a place that nobody touched, so the starting one stands in; otherwise no
  // picture would match when the form opens.
  const isAt = (values: FormValues, { name, section }: PlacedHeaderPicture) =>
    (values.text ?? start.text) === name && (values.section ?? start.section) === section;
  const place = async (changed: FormValues) => {
    const now = { ...start, ...changed } as FormValues & typeof start;
    const at = [now.text, now.section] as const;
    const known = pictures.find(picture => isAt(now, picture));
    // A place without a picture has no 'what' field to read, so it means inserting. A known
    // picture whose choice was left alone means changing it.
    const what = known ? (changed[idOf(known, 'what')] ?? 'change') : 'insert';
    // The same action without a picture as its last argument is how removal is told.
    if (what === 'remove') return client.run('placeHeaderPicture', ...at);
    if (known && what === 'change') return client.run('resizeHeaderPicture', ...at, changeOf(known, changed));
    // Reached both for an empty place and for a replacement. If no picture comes back, nothing is
    // sent and the old one stays.
    const picture = await pickPicture();
    if (picture) await client.run('placeHeaderPicture', ...at, fitted(picture, asked));
  };
  const fields: readonly FormField[] = [
    { id: 'text', label: tr('Where'), kind: 'choice', value: start.text, choices: choicesOf(texts) },
    { id: 'section', label: tr('Part'), kind: 'choice', value: start.section, choices: choicesOf(sections) },
    {
      id: 'none',
      label: tr('Picture'),
      kind: 'fact',
      value: tr('There is none yet. OK lets you choose a file.'),
      isWide: true,
      // The opposite of what shows a picture's own fields, so the form has either this line or
      // those fields, never both.
      when: values => !pictures.some(picture => isAt(values, picture)),
    },
    ...pictures.flatMap(picture => fieldsFor(picture, paper, values => isAt(values, picture))),
  ];
  openForm(view, tr('Header Picture'), [{ fields }], place);
}

/**
 * Name and section are part of the id because the fields of all pictures live in one form, as in
 * `oddHeader left width`.
 */
const idOf = ({ name, section }: PlacedHeaderPicture, field: string) => `${name} ${section} ${field}`;

/** Shown while the picture's place is chosen. */
function fieldsFor(
  picture: PlacedHeaderPicture,
  paper: AskedHeaderPictures['paper'],
  isChosen: (values: FormValues) => boolean,
): readonly FormField[] {
  const id = (field: string) => idOf(picture, field);
  // Size and crop matter only while the picture is kept; with 'insert' or 'remove' they are
  // hidden.
  const when = (values: FormValues) => isChosen(values) && (values[id('what')] ?? 'change') === 'change';
  const size = (field: 'height' | 'width', label: string): FormField => ({
    id: id(field),
    label,
    kind: 'length',
    value: picture[field],
    least: 1,
    most: paper[field],
    when,
  });
  return [
    {
      id: id('what'),
      label: tr('Picture'),
      kind: 'choice',
      value: 'change',
      choices: choicesOf([
        ['change', tr('Change size and crop')],
        ['insert', tr('Replace from a file')],
        ['remove', tr('Remove')],
      ]),
      isWide: true,
      when: isChosen,
    },
    size('height', tr('Height')),
    size('width', tr('Width')),
    { id: id('ratio'), label: tr('Lock Aspect Ratio'), kind: 'switch', value: true, isWide: true, when },
    ...sides.map(
      ([side, label]): FormField => ({
        id: id(side),
        label,
        kind: 'number',
        unit: '%',
        value: Math.round(picture.crop[side] * 1000) / 10,
        most: 99,
        when,
      }),
    ),
  ];
}

/** What the form says of a picture. A cropped one keeps its scale, unless somebody also chose its size. */
function changeOf(picture: PlacedHeaderPicture, changed: FormValues): HeaderPictureChange {
  const given = (field: string) => changed[idOf(picture, field)] as number | undefined;
  const crop = { ...picture.crop };
  // The form shows percent with one decimal, the picture stores fractions. A side missing from
  // `changed` falls back to the stored value and not to the rounded one: 0.12345 is shown as 12.3
  // but isn't cut to 0.123.
  for (const [side] of sides) crop[side] = (given(side) ?? crop[side] * 100) / 100;
  const left = ({ left, right, top, bottom }: typeof crop) => ({
    width: 1 - left - right,
    height: 1 - top - bottom,
  });
  const [before, after] = [left(picture.crop), left(crop)];
  // The size at which the visible part keeps its present scale. A picture 100 wide and uncropped,
  // now cropped by 20 % on the left, becomes 100 * 0.8 / 1 = 80 wide.
  const natural = {
    width: (picture.width * after.width) / before.width,
    height: (picture.height * after.height) / before.height,
  };
  const [width, height] = [given('width'), given('height')];
  const isLocked = changed[idOf(picture, 'ratio')] !== false;
  // Measured against the size after cropping. With a natural size of 80 by 100 and a given height
  // of 50 the scale is 0.5, so a locked picture becomes 40 by 50.
  const scale = width ? width / natural.width : height ? height / natural.height : 1;
  const isOnlyOne = (width === undefined) !== (height === undefined);
  // The lock acts only when one length was given. Two given lengths are taken as they are, even if
  // they distort the picture.
  if (isLocked && isOnlyOne) return { crop, width: natural.width * scale, height: natural.height * scale };
  return { crop, width: width ?? natural.width, height: height ?? natural.height };
}

/** A photo would cover the whole page: it gets no wider than what lies between the margins, and half as high as the paper. */
function fitted(picture: PickedPicture, { width, paper }: AskedHeaderPictures): PickedPicture {
  // One factor for both lengths keeps the proportions, and the 1 keeps small pictures from
  // growing. With 450 between the margins and paper 800 high, a picture of 900 by 1000 gets min(1,
  // 0.5, 0.4) and ends as 360 by 400.
  const scale = Math.min(1, width / picture.width, paper.height / 2 / picture.height);
  return { ...picture, width: picture.width * scale, height: picture.height * scale };
}

export const headerPictureCommands = commandTable(
  editable,
  [{ id: 'page.headerPicture', label: tr('Picture…'), icon: 'Image', run: openHeaderPicture }],
  {
    ribbon: {
      page: [{ label: tr('Header & Footer'), controls: [button('page.headerPicture', true)] }],
    },
  },
);
