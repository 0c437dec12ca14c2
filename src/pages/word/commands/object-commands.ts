// Pictures, shapes and text boxes: putting them in, and what can be done with the selected one.

import { altTextOf, isDecorative, setAltText, setDecorative } from '#docx/edit/objects/alt-text.ts';
import { type DrawingPlace, staysOlder } from '#docx/edit/objects/find-drawing.ts';
import { cropPicture } from '#docx/edit/objects/pictures/crop-picture.ts';
import type { TextWrap } from '#docx/edit/objects/place/frame-changes.ts';
import { hideDrawing, showAllDrawings } from '#docx/edit/objects/place/hide-drawing.ts';
import { wrapText } from '#docx/edit/objects/place/wrap-text.ts';
import { defaultKindAt, setDefaultLook } from '#docx/edit/objects/shapes/new-look.ts';
import { insertShape } from '#docx/edit/objects/shapes/new-shape.ts';
import { breakTextLink } from '#docx/edit/objects/shapes/text-chains.ts';
import { together } from '#docx/edit/session/together.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { setDefaultNames } from '#pages/shared/objects/commands/default-names.ts';
import { type GalleryShape, galleryShape, usualSizeOf } from '#pages/shared/objects/shape-gallery.ts';
import { openObjectLayout } from '#pages/word/dialogs/object-layout.ts';
import type { ShownObject } from '#pages/word/objects/object-places.ts';
import { ownPlace } from '#pages/word/objects/place-in-text.ts';
import { insertPulled } from '#pages/word/objects/pulled-shape.ts';
import { changePicture, choosePictures, insertAndSelect } from '#pages/word/objects/put-objects.ts';
import { saveObjects } from '#pages/word/objects/save-picture.ts';
import { holdsText, writeInShape } from '#pages/word/objects/write-in-shape.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { editable } from './command-list.ts';

/**
 * Puts pictures, shapes and text boxes into the text and offers what can be done with a selected
 * one. `objectFacts` finds the object, its place in the document and whether it floats; the rows
 * decide from these facts whether they are on. The rows of `objectCommands` run through `held`,
 * which first takes hold of the box around the caret and reads the facts anew. Most changes are
 * then handed to `view.edit` as commands made for that place, and several at once are joined by
 * `together`.
 */
const wraps: readonly (readonly [TextWrap, string])[] = [
  ['inline', tr('In Line with Text')],
  ['square', tr('Square')],
  ['tight', tr('Tight')],
  ['through', tr('Through')],
  ['topAndBottom', tr('Top and Bottom')],
  ['behind', tr('Behind Text')],
  ['front', tr('In Front of Text')],
];

export const wrapCommands = [
  ...wraps.map(([wrap]) => `object.wrap.${wrap}`),
  '',
  'object.layout',
  'object.hide',
];

/** Asks what an object shows, for someone who can't see it; of a group's member only that. */
function openAltText(view: WordRooms, place: DrawingPlace, { member }: ShownObject): void {
  const { document } = view.session;
  const text = {
    id: 'text',
    label: tr('What this object shows, for someone who can’t see it'),
    kind: 'text',
    value: altTextOf(document, place),
    optional: true,
    lines: 3,
  } as const;
  const ornament = {
    id: 'ornament',
    label: tr('Mark as decorative'),
    kind: 'switch',
    value: isDecorative(document, place),
  } as const;
  // A member of a group is asked for its text alone, so `ornament` comes back undefined and adds
  // no change below.
  const fields = member === undefined ? [text, ornament] : [text];
  openForm(view, tr('Alt Text'), [{ fields }], ({ text, ornament }) => {
    const changes = [
      ...(text === undefined ? [] : [setAltText(place, String(text))]),
      ...(ornament === undefined ? [] : [setDecorative(place, ornament === true)]),
    ];
    // Text and mark are joined into one edit; with no answers at all there is no edit.
    if (changes.length > 0) view.objects.keeping(() => view.edit(tr('Alt Text'), together(...changes)));
  });
}

/** A straight line lies level until somebody pulls its end. */
const isFlat = ({ preset }: GalleryShape) => preset === 'line' || preset === 'straightConnector1';

/**
 * The callback gets the place for the new box; 180 × 72 is the size handed over to start from.
 */
const addTextBox = (view: WordRooms): Promise<void> =>
  insertPulled(view, { width: 180, height: 72, isLine: false }, place => {
    insertAndSelect(view, tr('Insert Text Box'), insertShape(place));
    // Read after the insertion, since `shown` is then the new box. The point 10 in from its corner
    // lies inside it: for a box at 100, 200 the writing opens at 110, 210.
    const { shown, page } = view.objects;
    // Whoever puts in a text box wants to write in it.
    if (shown) view.stories.openAt({ page, x: shown.frame.x + 10, y: shown.frame.y + 10 });
  });

/**
 * An empty name means a rectangle; a name the gallery doesn't know inserts nothing.
 */
async function addShape(view: WordRooms, name: string): Promise<void> {
  const shape = galleryShape(name || 'rect');
  if (!shape) return;
  // The height of a level line is put over the usual one, so a usual size of 100 × 50 would become
  // 100 × 0.
  const size = { ...usualSizeOf(shape), ...(isFlat(shape) && { height: 0 }) };
  // `isLine` goes by the absent ratio, not by `isFlat`, which knows two presets only. In the
  // callback `place` is spread last and so wins over fields of the same name in the shape.
  await insertPulled(view, { ...size, isLine: shape.ratio === undefined }, place =>
    insertAndSelect(view, tr('Insert Shape'), insertShape({ ...shape, ...place })),
  );
}

export const insertObjectCommands = commandTable(editable, [
  {
    id: 'insert.picture',
    label: tr('Pictures…'),
    icon: 'ImageAdd',
    run: ({ view }) => choosePictures(view),
  },
  { id: 'insert.textBox', label: tr('Text Box'), icon: 'Textbox', run: ({ view }) => addTextBox(view) },
  {
    id: 'insert.shape',
    label: tr('Shapes'),
    icon: 'Shapes',
    // The value given with the command is the name of the shape; without one `addShape` gets an
    // empty name and takes the rectangle.
    run: ({ view }, name = '') => addShape(view, name),
  },
  {
    id: 'object.showAll',
    label: tr('Show Hidden Objects'),
    icon: 'Eye',
    run: ({ view }) => view.edit(tr('Show Objects'), showAllDrawings),
  },
]);

/**
 * The order decides: an object behind the text reads as `behind` even if its model names a wrap
 * such as `square`. One that floats with no wrap, or with `none`, is in front.
 */
function wrapOf({ inline, behindText, model }: ShownObject): TextWrap {
  if (inline) return 'inline';
  if (behindText) return 'behind';
  return model.wrap && model.wrap !== 'none' ? model.wrap : 'front';
}

/** Whether a text box's text goes on in another one; nothing for other objects. */
function goesOn({ session }: WordRooms, { kind, model }: ShownObject): boolean | undefined {
  // Undefined differs from false here: linking asks for exactly false and unlinking for exactly
  // true, so both are off for other objects.
  if (kind !== 'textBox' || !('paragraphs' in model)) return undefined;
  const { id, seq } = model.chain ?? {};
  const { textBoxes } = session.document.model;
  // A later box of the same chain must exist: with boxes 0 and 1 the first goes on and the last
  // doesn't. `seq!` is reached only when there is an `id`, as the test before it ends the check
  // otherwise.
  return id !== undefined && textBoxes.some(({ chain }) => chain?.id === id && chain.seq > seq!);
}

/** All that are selected; members of groups stay with their group. */
function wrapObjects(view: WordRooms, label: string, wrap: TextWrap): void {
  const commands = view.objects.all.flatMap(object => {
    // False for a member of a group, so it drops out below just like an object without a place.
    const place = object.member === undefined && view.objects.placeOf(object);
    return place ? [wrapText(place, wrap, ownPlace(view, object))] : [];
  });
  // All changes make one edit; if nothing but members was selected, nothing is edited.
  if (commands.length > 0) view.edit(label, together(...commands));
}

/** Of the one object that is selected, or in which somebody writes. */
function objectFacts(view: WordRooms) {
  const { objects } = view;
  // The selected object goes before the one that is written in.
  const object = objects.shown ?? objects.around;
  const place = object && objects.standing(object).place;
  // Without an object or a place there are no facts, so rows can use both untested.
  if (!object || !place) return undefined;
  // Members of a group don't float by themselves; their group does.
  const isFloating = !object.inline && object.member === undefined;
  return { view, object, place, isFloating, enabled: view.mayEdit };
}

type Facts = NonNullable<ReturnType<typeof objectFacts>>;

const ofFloating = ({ enabled, isFloating }: Facts) => ({ enabled: enabled && isFloating });

/** Commands change what is selected: the box around the caret is, from then on. */
const held = (rows: readonly CommandRow<Facts>[]): readonly CommandRow<Facts>[] =>
  rows.map(row => ({
    ...row,
    // The facts are read again after `hold()`, because it changes what is selected. If it holds
    // nothing, or no facts come of it, the earlier ones serve.
    run: (facts, value) => row.run((facts.view.objects.hold() && objectFacts(facts.view)) || facts, value),
  }));

export const objectCommands = commandTable(
  objectFacts,
  held([
    {
      id: 'object.hide',
      label: tr('Hide Object'),
      now: ofFloating,
      // Hides the one object of the facts, while wrapping below goes over the whole selection.
      run: ({ view, place }) => view.edit(tr('Hide Object'), hideDrawing(place)),
    },
    ...wraps.map(
      ([wrap, label]): CommandRow<Facts> => ({
        id: `object.wrap.${wrap}`,
        label,
        // Off for members, which `wrapObjects` would skip anyway. The mark shows the wrap of one
        // object, even when several are selected.
        now: ({ enabled, object }) => ({
          enabled: enabled && object.member === undefined,
          checked: wrapOf(object) === wrap,
        }),
        run: ({ view }) => wrapObjects(view, label, wrap),
      }),
    ),
    {
      id: 'object.layout',
      label: tr('Layout Options…'),
      icon: 'TextWrap',
      // Needs more than floating: `staysOlder` is asked about the place within the text the object
      // stands in, and a yes turns the row off.
      now: ({ enabled, isFloating, view, object, place }) => ({
        enabled: enabled && isFloating && !staysOlder(view.objects.standing(object).text, place),
      }),
      run: ({ view, place }) => openObjectLayout(view, place),
    },
    {
      id: 'shape.editText',
      label: tr('Edit Text'),
      icon: 'TextEditStyle',
      now: ({ view }) => ({ enabled: holdsText(view) }),
      run: ({ view }) => void writeInShape(view),
    },
    {
      id: 'shape.savePicture',
      label: tr('Save as Picture…'),
      icon: 'ImageArrowForward',
      // Stays on where the document may not be edited, unlike the rows that go by `enabled`.
      now: () => ({ enabled: true }),
      run: ({ view }) => saveObjects(view),
    },
    {
      id: 'object.altText',
      label: tr('Alt Text…'),
      icon: 'ImageAltText',
      run: ({ view, place, object }) => openAltText(view, place, object),
    },
    {
      id: 'textBox.link',
      label: tr('Create Text Link'),
      icon: 'Link',
      // On for a text box whose text doesn't go on in another yet.
      now: ({ view, enabled, object }) => ({ enabled: enabled && goesOn(view, object) === false }),
      run: ({ view }) => view.objects.startLink(),
    },
    {
      id: 'textBox.unlink',
      label: tr('Break Text Link'),
      icon: 'LinkDismiss',
      now: ({ view, enabled, object }) => ({ enabled: enabled && goesOn(view, object) === true }),
      run: ({ view, place }) => view.edit(tr('Break Text Link'), breakTextLink(place)),
    },
    {
      id: 'shape.setDefault',
      label: setDefaultNames.shape,
      // The label names the kind of object found; where there is none the row is off and keeps the
      // name for shapes.
      now({ view, place, enabled }) {
        const kind = defaultKindAt(view.session.document, place);
        return { enabled: enabled && kind !== undefined, label: setDefaultNames[kind ?? 'shape'] };
      },
      run({ view, place }) {
        // Worked out anew from the place given to `run`, so the name of the step fits the object
        // held by then.
        const kind = defaultKindAt(view.session.document, place) ?? 'shape';
        view.edit(setDefaultNames[kind], setDefaultLook(place));
      },
    },
  ]),
);

export const pictureCommands = commandTable(
  (view: WordRooms) => {
    // No facts for anything but a picture. These rows don't go through `held` and use the facts as
    // they were read.
    const facts = objectFacts(view);
    return facts?.object.kind === 'picture' ? facts : undefined;
  },
  [
    {
      id: 'picture.crop',
      label: tr('Crop'),
      icon: 'Crop',
      // One command both starts and ends cropping, and the mark tells which comes next.
      now: ({ view }) => ({ checked: view.objects.crops }),
      run: ({ view }) => view.objects.toggleCrop(),
    },
    {
      id: 'picture.uncrop',
      label: tr('Show Whole Picture'),
      // Cutting 0 from every side brings back what was cropped away.
      run: ({ view, place }) =>
        view.edit(tr('Show Whole Picture'), cropPicture(place, { left: 0, top: 0, right: 0, bottom: 0 })),
    },
    {
      id: 'picture.change',
      label: tr('Change Picture…'),
      icon: 'ImageEdit',
      run: ({ view }) => changePicture(view),
    },
  ],
);
