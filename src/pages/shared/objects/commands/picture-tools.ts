// What is done to the pixels of pictures: fewer of them, none for the background, or artistic effects.
import { toBase64 } from '#core/bytes/base64.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { RibbonControl, RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, rows } from '#pages/shared/commands/ribbon-controls.ts';
import type { FormGroup } from '#pages/shared/dialogs/forms/form.ts';
import { type OpeningView, openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import {
  type DocumentPicture,
  type PictureChange,
  picturesOf,
  readAsShown,
  reworkPictures,
  sourcesBeside,
} from '#pages/shared/objects/document-pictures.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { artisticEffects } from '#pages/shared/pictures/artistic/effects.ts';
import { effectSample } from '#pages/shared/pictures/artistic/samples.ts';
import { withDensity } from '#pages/shared/pictures/pixel-density.ts';
import {
  compressed,
  hasOwnPixels,
  type ReworkedPicture,
  redrawn,
  withArtisticEffect,
  withoutBackground,
} from '#pages/shared/pictures/reworked-picture.ts';
import { cropOfRest, sharedCut } from '#pages/shared/pictures/shared-part.ts';
import { isMovingPicture } from '#painting/pictures/moving-picture.ts';
import type { FormatChange, ObjectFormat } from '#shapes/format/object-format.ts';
import { tr } from '#types/tr.ts';
import { noEffects } from './effects.ts';
import { pictureColorControls } from './picture-colors.ts';

const pointsPerInch = 72;

/** Where the tools ask, and whose pictures they change. */
export interface PictureDesk {
  readonly view: OpeningView;
  readonly editor: ObjectEditor;
}

export const pictureTools = commandTable(
  ({ view, editor }: PictureDesk) => {
    // One picture among the selected objects is enough here; the tools later work on the selected
    // pictures alone.
    const pictures = editor.selected().filter(({ kind }) => kind === 'picture');
    return { view, editor, enabled: pictures.length > 0 && !editor.readOnly };
  },
  [
    {
      id: 'picture.compress',
      label: tr('Compress Pictures…'),
      icon: 'ArrowMinimize',
      run: ({ view, editor }) => openCompress(editor, view),
    },
    {
      id: 'picture.background',
      label: tr('Remove Background…'),
      icon: 'ImageOff',
      run: ({ view, editor }) => openBackground(editor, view),
    },
    {
      id: 'picture.artistic',
      label: tr('Artistic Effects'),
      icon: 'PaintBrush',
      async run({ view, editor }, value) {
        if (value === noEffect) {
          await showOriginals(editor, view);
          return;
        }
        // An id that matches no effect, or a missing value, changes nothing.
        const effect = artisticEffects.find(({ id }) => id === value);
        if (effect)
          await reworkSelected(editor, tr('Artistic Effect'), picture => withArtisticEffect(picture, effect));
      },
    },
    {
      id: 'picture.reset',
      label: tr('Reset Picture'),
      icon: 'ArrowReset',
      run: ({ view, editor }) => resetPictures(editor, view),
    },
  ],
);

/**
 * `run` compares with this before it searches `artisticEffects`, so no effect may use it as its
 * id. It can be declared below the table because `run` reads it only when called, after the module
 * has loaded.
 */
const noEffect = 'none';

/**
 * Built on the first call and then reused, so the samples are drawn once and later calls get the
 * same object.
 */
let gallery: RibbonControl | undefined;

function artisticGallery(): RibbonControl {
  gallery ??= {
    kind: 'gallery',
    command: 'picture.artistic',
    choices: [
      { value: noEffect, label: tr('No Effect'), picture: effectSample() },
      ...artisticEffects.map(effect => ({
        value: effect.id,
        label: effect.label,
        picture: effectSample(effect),
      })),
    ],
    button: tr('Artistic Effects'),
  };
  return gallery;
}

export const pictureToolGroup = (colors: ColorsBySlot): RibbonGroup => ({
  label: tr('Adjust'),
  rank: 3,
  controls: [
    ...pictureColorControls(colors),
    artisticGallery(),
    rows,
    button('picture.background', true),
    button('picture.compress', true),
    button('picture.reset', true),
  ],
});

const resolutions = [
  { value: '330', label: tr('High fidelity (330 pixels per inch)') },
  { value: '220', label: tr('Print (220 pixels per inch)') },
  { value: '150', label: tr('Screen (150 pixels per inch)') },
  { value: '96', label: tr('Email (96 pixels per inch)') },
];

/**
 * Fields left out of the answer fall back to the values that the form starts with. Pictures that
 * can't be reduced are collected in `kept` with a reason, by source, and reported together after
 * the single step.
 */
function openCompress(editor: ObjectEditor, view: OpeningView): void {
  const groups: readonly FormGroup[] = [
    {
      fields: [
        { id: 'only', label: tr('Only the selected pictures'), kind: 'switch', value: true },
        { id: 'cut', label: tr('Delete what is cropped away'), kind: 'switch', value: true },
        { id: 'density', label: tr('Resolution'), kind: 'choice', value: '220', choices: resolutions },
      ],
    },
  ];
  openForm(view, tr('Compress Pictures'), groups, async ({ only = true, cut = true, density = '220' }) => {
    const pictures = picturesOf(editor);
    const all = await pictures.all();
    const chosen = only ? all.filter(({ isSelected }) => isSelected) : all;
    // With `only` off, `chosen` is the whole list, so no source counts as used elsewhere.
    const others = sourcesBeside(chosen, all);
    const kept = new Map<string, string>();
    const count = await reworkPictures(pictures, tr('Compress Pictures'), chosen, async same => {
      // `reworkPictures` passes groups made by source, which hold at least one picture. The first
      // one can stand for the file.
      const [picture] = same as readonly [DocumentPicture];
      const { source } = picture;
      if (others.has(source)) {
        // The old file stays for the others, so that a new one beside it only takes more room.
        kept.set(source, tr('also used elsewhere'));
        return undefined;
      }
      try {
        const blob = await readAsShown(picture);
        const reason = await reasonToKeep(blob);
        // The `await` matters: without it a rejection would pass by this `catch` and end the whole
        // run. `blob!` holds because `reasonToKeep` gives a reason for a missing blob. An
        // undefined result isn't noted in `kept`; it just doesn't count as a change.
        if (reason === undefined) return await compressedChange(blob!, same, cut === true, Number(density));
        kept.set(source, reason);
      } catch {
        kept.set(source, tr('unreadable'));
      }
      return undefined;
    });
    // One notice at most: pictures that were kept take precedence over the message that nothing
    // got smaller.
    if (kept.size > 0) view.host.notify(keptNotice(chosen, kept, cut === true));
    else if (count === 0) view.host.notify(tr('The pictures are as small as that already.'));
  });
}

/** Why a picture can't be made smaller from its pixels; nothing for one that can. */
async function reasonToKeep(picture: Blob | undefined): Promise<string | undefined> {
  // Tested before `hasOwnPixels`, so that vector formats get their own reason instead of the
  // general one.
  if (picture && /svg|[ew]mf/.test(picture.type)) return tr('drawn without pixels');
  if (!picture || !hasOwnPixels(picture)) return tr('unreadable');
  return isMovingPicture(new Uint8Array(await picture.arrayBuffer())) ? tr('animated') : undefined;
}

/** `reasons` by what the pictures show. */
function keptNotice(
  all: readonly DocumentPicture[],
  reasons: ReadonlyMap<string, string>,
  cut: boolean,
): string {
  // Counts places, not files: one kept source that shows in two places adds two. Equal reasons are
  // named once.
  const kept = all.filter(({ source }) => reasons.has(source));
  const isOne = kept.length === 1;
  const values = {
    count: String(kept.length),
    total: String(all.length),
    reasons: [...new Set(reasons.values())].join('; '),
  };
  const notice = isOne
    ? tr('Compress Pictures kept {count} of {total} pictures as it was ({reasons}).', values)
    : tr('Compress Pictures kept {count} of {total} pictures as they were ({reasons}).', values);
  // The sentence about cropping is added only if cutting was asked for and at least one kept
  // picture has a crop.
  if (!cut || !kept.some(({ object }) => object.format.imageCrop)) return notice;
  return `${notice} ${isOne ? tr('Its cropped areas were not deleted.') : tr('Their cropped areas were not deleted.')}`;
}

/** One picture for all places that show it: as fine as the largest of them needs, and as much of it as they show. */
async function compressedChange(
  picture: Blob,
  same: readonly DocumentPicture[],
  cut: boolean,
  density: number,
): Promise<PictureChange | undefined> {
  // The pixel width that the whole file needs so that the visible part reaches the density. A
  // frame 144 pt wide at 220 per inch needs 440 pixels; with a quarter cropped on the left and on
  // the right, the whole needs 880. The floor of 0.01 avoids dividing by zero when the crop leaves
  // nothing.
  const needed = same.map(({ object: { frame, format } }) => {
    const { left = 0, right = 0 } = format.imageCrop ?? {};
    return ((frame.width / pointsPerInch) * density) / Math.max(1 - left - right, 0.01);
  });
  // The cut has to be common to all places, since they go on sharing one file.
  const gone = cut ? sharedCut(same.map(({ object }) => object.format.imageCrop)) : undefined;
  const { left = 0, right = 0 } = gone ?? {};
  // Scales the need down to what is left after the shared cut: 880 pixels with half the width gone
  // become 440.
  const most = Math.max(...needed) * (1 - left - right);
  const smaller = await compressed(picture, Math.ceil(most), gone);
  if (!smaller) return undefined;
  // The result may have fewer pixels than asked for, so the density written into the file follows
  // its real width: 330 of 440 pixels at 220 per inch give 165.
  const perInch = (smaller.width / most) * density;
  const bytes = withDensity(new Uint8Array(await smaller.blob.arrayBuffer()), perInch);
  const blob = new Blob([bytes as Uint8Array<ArrayBuffer>], { type: smaller.blob.type });
  const image = await newPicture({ ...smaller, blob });
  // The image is the same for every place, but each crop is worked out anew against the part that
  // remains. Without a shared cut the crop isn't mentioned in the change.
  return ({ object }) => ({
    ...image,
    ...(gone && { imageCrop: cropOfRest(object.format.imageCrop, gone) }),
  });
}

function openBackground(editor: ObjectEditor, view: OpeningView): void {
  const field = {
    id: 'tolerance',
    label: tr('How much colors may differ'),
    kind: 'number',
    value: 12,
    most: 100,
    unit: '%',
  } as const;
  openForm(view, tr('Remove Background'), [{ fields: [field] }], async ({ tolerance = field.value }) => {
    // The field holds percent and `withoutBackground` gets a fraction: the initial 12 becomes
    // 0.12.
    await reworkSelected(editor, tr('Remove Background'), picture =>
      withoutBackground(picture, Number(tolerance) / 100),
    );
  });
}

/**
 * Runs `rework` once for each distinct source among the selected pictures, and gives all selected
 * places with that source the same result. A picture that can't be read stays as it is.
 */
async function reworkSelected(
  editor: ObjectEditor,
  step: string,
  rework: (picture: Blob) => Promise<ReworkedPicture>,
): Promise<void> {
  const pictures = picturesOf(editor);
  const selected = (await pictures.all()).filter(({ isSelected }) => isSelected);
  await reworkPictures(pictures, step, selected, async ([first]) => {
    // Each effect begins with the first picture: one never lies on top of another.
    const picture = first && ((await first.readOriginal?.()) ?? (await readAsShown(first)));
    if (!picture) return undefined;
    const { image } = await newPicture(await rework(picture));
    // `newPicture` sets `image` in each result, which is what the `!` relies on. `keepsOriginal`
    // is added here and not in `newPicture`, because compressing and restoring use that function
    // too.
    return () => ({ image: { ...image!, keepsOriginal: true } });
  });
}

const asInserted = () => tr('This picture is as it was inserted.');

/** Shows the first pictures again, in the look that they have now. */
async function showOriginals(editor: ObjectEditor, view: OpeningView): Promise<void> {
  // Passing the original straight through means that a picture without one yields no change. A
  // count of zero therefore leads to the notice.
  const count = await changeSelected(editor, tr('No Effect'), original => original);
  if (count === 0) view.host.notify(asInserted());
}

/** Takes back all but size and crop: what was done to pixels and colors, and the line, form and effects around them. */
async function resetPictures(editor: ObjectEditor, view: OpeningView): Promise<void> {
  // `original` is spread last so that its image entries win over the plain values. A picture that
  // is already plain and has no original yields nothing and isn't counted.
  const count = await changeSelected(editor, tr('Reset Picture'), (original, { object }) =>
    original || !isPlain(object.format) ? { ...plainPicture, ...original } : undefined,
  );
  if (count === 0) view.host.notify(asInserted());
}

/**
 * Serves twice: as the change that a reset applies and, through its keys, as the list of what
 * `isPlain` looks at. A key added here is therefore also checked there. Crop and frame are absent,
 * which is why a reset leaves them.
 */
const plainPicture = {
  ...noEffects,
  outline: null,
  threeD: null,
  autoShapeType: 'rect',
  imageRecolor: null,
  imageOpacity: null,
  imageTransparentColor: null,
  imageLuminance: null,
} as const;

/**
 * Plain means that each listed property is unset, or is 'rect' in the case of the form.
 * `imageDuotone` needs its own test because it isn't a key of `plainPicture`.
 */
const isPlain = (format: ObjectFormat): boolean =>
  Object.keys(plainPicture).every(key => {
    const value = format[key as Exclude<keyof typeof plainPicture, keyof typeof noEffects>];
    return value === undefined || value === plainPicture.autoShapeType;
  }) && format.imageDuotone === undefined;

/**
 * Reads the original once for each source, then calls `change` for each place, so the answer can
 * depend on that place's own format. Returns how many places changed.
 */
async function changeSelected(
  editor: ObjectEditor,
  step: string,
  change: (original: FormatChange | undefined, picture: DocumentPicture) => FormatChange | undefined,
): Promise<number> {
  const pictures = picturesOf(editor);
  const selected = (await pictures.all()).filter(({ isSelected }) => isSelected);
  return reworkPictures(pictures, step, selected, async ([first]) => {
    const original = await originalOf(first!);
    return picture => change(original, picture);
  });
}

/** What shows the pixels again that a picture had first; nothing where they never changed. */
async function originalOf(picture: DocumentPicture): Promise<FormatChange | undefined> {
  const original = await picture.readOriginal?.();
  if (!original) return undefined;
  // Other programs keep it in a form that only they can show.
  return hasOwnPixels(original) ? { originalImage: true } : await newPicture(await redrawn(original));
}

async function newPicture({ blob }: ReworkedPicture): Promise<FormatChange> {
  const imageData = toBase64(new Uint8Array(await blob.arrayBuffer()));
  return { image: { imageData, imageContentType: blob.type } };
}
