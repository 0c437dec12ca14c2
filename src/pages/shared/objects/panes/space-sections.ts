// The format pane's fields for shapes in space: their edges, depth, surface and light, and how they are turned.
import type { Bevel, SphereRotation, ThreeD } from '#drawing/model/effects.ts';
import type { ThreeDChange } from '#drawing/write/three-d.ts';
import { formatSelected } from '#pages/shared/objects/commands/look-commands.ts';
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { presetAngles } from '#painting/space/camera-presets.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import { colorField, type FormatField, formatField, type SectionMaker, shared } from './section.ts';
import {
  bevels,
  cameras,
  frontCamera,
  lights,
  materials,
  type Names,
  noBevel,
  usualLight,
  usualMaterial,
  withOwn,
} from './space-names.ts';

/**
 * In points; the upper bound for the sides of bevels, the depth and the contour alike.
 */
const deepest = 1584;

/** The fields of one section, for objects that look different from each other too. */
class SpaceFields {
  readonly #editor: ObjectEditor;
  readonly #painted: readonly DrawnObject[];
  /**
   * The name that every change from this section's `take` carries.
   */
  readonly #step: string;
  /**
   * Which part of the format is read and written: that of the shape or that of its text.
   */
  readonly #of: 'threeD' | 'textThreeD';

  constructor(
    editor: ObjectEditor,
    painted: readonly DrawnObject[],
    step: string,
    of: 'threeD' | 'textThreeD' = 'threeD',
  ) {
    this.#editor = editor;
    this.#painted = painted;
    this.#step = step;
    this.#of = of;
  }

  /**
   * Objects without this part read as an empty one, so the readers passed in fall back to their
   * defaults. `#of` is looked up only at the call, after the constructor has set it.
   */
  readonly #read = ({ format }: DrawnObject): ThreeD => format[this.#of] ?? {};
  /**
   * Shape and text use the same builders of fields. The prefix keeps their ids apart: 'depth' for
   * the one, 'text depth' for the other.
   */
  readonly #id = (name: string) => (this.#of === 'threeD' ? name : `text ${name}`);

  /** Of the first object, for what depends on it. */
  get now(): ThreeD {
    // Needs at least one object, so the section makers return before creating this class when they
    // have none.
    return this.#read(this.#painted[0]!);
  }

  /**
   * No objects are passed along: the change goes to the editor's selection, and `#painted` only
   * decides what the fields show.
   */
  readonly take = (change: ThreeDChange | null): void =>
    formatSelected(this.#editor, this.#step, { [this.#of]: change });

  /**
   * `read` also gets the empty part of objects without the property, so it must supply a default
   * itself. The field is empty where the objects differ.
   */
  number(
    id: string,
    label: string,
    read: (of: ThreeD) => number,
    [least, most, unit]: readonly [number, number, string],
    change: (value: number) => ThreeDChange,
  ): FormatField {
    const value = shared(this.#painted, object => read(this.#read(object)));
    return formatField<number>({ id: this.#id(id), label, kind: 'number', unit, least, most, value }, typed =>
      this.take(change(typed)),
    );
  }

  choice(
    id: string,
    label: string,
    names: Names,
    read: (of: ThreeD) => string,
    change: (value: string) => ThreeDChange,
  ): FormatField {
    // Undefined where the objects differ, which shows as an empty choice. A shared value that the
    // list lacks is added to it by `withOwn`, so it can still be shown.
    const value = shared(this.#painted, object => read(this.#read(object)));
    return formatField<string>(
      { id: this.#id(id), label, kind: 'choice', value: value ?? '', choices: withOwn(names, value) },
      chosen => this.take(change(chosen)),
    );
  }

  color(id: string, label: string, key: 'extrusionColor' | 'contourColor'): FormatField {
    // A body has the color of its face unless it is given another.
    const shown = this.now[key] ?? this.#painted[0]!.format.fill?.color;
    // Shows the first object's color, or that of its fill, but writes only under `key`.
    return colorField(this.#editor, this.#id(id), label, shown, color => this.take({ [key]: color }));
  }
}

/**
 * Gives a first bevel its size. Choosing 'angle' where there was none writes { preset: 'angle',
 * widthPt: 6, heightPt: 6 }.
 */
const newBevel: Bevel = { preset: 'circle', widthPt: 6, heightPt: 6 };

/**
 * Kinds that get neither the fields of a body nor those of a turn.
 */
const flat = new Set<DrawnObject['kind']>(['line', 'frame', 'chart']);

/**
 * If anything painted can be a body, the fields are read from those objects alone and charts are
 * passed over. Only without one do charts with a `threeD` part get their shorter section.
 */
export const solidSection: SectionMaker = (editor, _, painted) => {
  const solid = painted.filter(({ kind }) => !flat.has(kind));
  const label = tr('3-D Format');
  if (solid.length > 0) return [{ label, fields: bodyFields(new SpaceFields(editor, solid, label)) }];
  // What lies flat in a chart has raised edges, and nothing else.
  const raised = painted.filter(({ kind, format }) => kind === 'chart' && format.threeD);
  if (raised.length === 0) return [];
  const fields = new SpaceFields(editor, raised, label);
  return [
    {
      label,
      fields: [
        ...edgeFields(fields, 'bevelTop', tr('Top Bevel')),
        ...(fields.now.bevelTop ? lightFields(fields) : []),
      ],
    },
  ];
};

/** The same for letters that are bodies of their own. */
export const solidTextSection: SectionMaker = (editor, _, painted) => {
  // A left margin in the format is taken as the sign that an object can hold text. Lines are left
  // out even if they have one.
  const holders = painted.filter(({ kind, format }) => kind !== 'line' && format.marginLeftPt !== undefined);
  if (holders.length === 0 || !editor.letters) return [];
  const label = tr('Text 3-D Format');
  const fields = new SpaceFields(editor, holders, label, 'textThreeD');
  // Seen from in front, a body shows nothing of its depth.
  return [{ label, fields: [...bodyFields(fields), cameraField(fields, tr('3-D Rotation'))] }];
};

/**
 * A choice of bevel, and its two sides once the first object has one. A bevel is written as a
 * whole, so each change spreads the present one to keep what isn't being altered.
 */
function edgeFields(
  fields: SpaceFields,
  key: 'bevelTop' | 'bevelBottom',
  label: string,
): readonly FormatField[] {
  const bevel = fields.now[key];
  // `bevel!` holds, because these fields are made only if there is a bevel.
  const side = (id: string, name: string, part: 'widthPt' | 'heightPt') =>
    fields.number(
      id,
      name,
      of => of[key]?.[part] ?? 0,
      [0, deepest, 'pt'],
      value => ({
        [key]: { ...bevel!, [part]: value },
      }),
    );
  // Choosing no bevel writes null. Any other preset keeps the width and height there are, or takes
  // those of `newBevel`.
  return [
    fields.choice(
      key,
      label,
      bevels,
      of => of[key]?.preset ?? noBevel,
      preset => ({
        [key]: preset === noBevel ? null : { ...(bevel ?? newBevel), preset },
      }),
    ),
    ...(bevel
      ? [side(`${key}Width`, tr('Width'), 'widthPt'), side(`${key}Height`, tr('Height'), 'heightPt')]
      : []),
  ];
}

/**
 * Serves both shapes and letters; `fields` knows which of the two it reads and writes.
 */
function bodyFields(fields: SpaceFields): readonly FormatField[] {
  // The first object decides whether the color fields appear: without a depth or a contour there
  // is nothing to color.
  const { extrusionHeightEmu = 0, contourWidthPt = 0 } = fields.now;
  // Depth is kept in EMU but shown in points, hence the division and multiplication by
  // `emuPerPoint`. Typing 0 for depth or contour writes null instead of a zero.
  return [
    ...edgeFields(fields, 'bevelTop', tr('Top Bevel')),
    ...edgeFields(fields, 'bevelBottom', tr('Bottom Bevel')),
    fields.number(
      'depth',
      tr('Depth'),
      of => (of.extrusionHeightEmu ?? 0) / emuPerPoint,
      [0, deepest, 'pt'],
      points => ({ extrusionHeightEmu: points > 0 ? points * emuPerPoint : null }),
    ),
    ...(extrusionHeightEmu > 0 ? [fields.color('depthColor', tr('Depth Color'), 'extrusionColor')] : []),
    fields.number(
      'contour',
      tr('Contour'),
      of => of.contourWidthPt ?? 0,
      [0, deepest, 'pt'],
      points => ({ contourWidthPt: points > 0 ? points : null }),
    ),
    ...(contourWidthPt > 0 ? [fields.color('contourColor', tr('Contour Color'), 'contourColor')] : []),
    ...lightFields(fields),
  ];
}

/** Of what it is made, and the light on it. */
const lightFields = (fields: SpaceFields): readonly FormatField[] => [
  fields.choice(
    'material',
    tr('Material'),
    materials,
    of => of.presetMaterial ?? usualMaterial,
    presetMaterial => ({ presetMaterial }),
  ),
  fields.choice(
    'light',
    tr('Lighting'),
    lights,
    of => of.lightRig ?? usualLight,
    lightRig => ({
      lightRig,
    }),
  ),
  fields.number(
    'lightAngle',
    tr('Light Angle'),
    of => of.lightRigRotation?.revDeg ?? 0,
    [0, 360, '°'],
    revDeg => ({ lightRigRotation: revDeg > 0 ? { latDeg: 0, lonDeg: 0, revDeg } : null }),
  ),
];

/**
 * A rotation left in place would win over the new camera's in `rotationOf`, so the choice would
 * not show.
 */
const cameraField = (fields: SpaceFields, label: string): FormatField =>
  fields.choice(
    'camera',
    label,
    cameras,
    of => of.cameraPreset ?? frontCamera,
    // The new camera's own turn is what was chosen.
    chosen => ({ cameraPreset: chosen, cameraRotation: null, cameraFovDeg: null }),
  );

/**
 * Brings any angle into 0 up to 360. In JavaScript % keeps the sign, so -30 stays -30 at first,
 * and adding 360 makes it 330; 390 becomes 30.
 */
const inTurn = (degrees: number) => ((degrees % 360) + 360) % 360;

/** The turn that is seen, whether it is the object's own or that of its camera. */
function rotationOf({ cameraRotation, cameraPreset = frontCamera }: ThreeD): SphereRotation {
  // An own rotation counts as a whole; it isn't added to that of the camera.
  if (cameraRotation) return cameraRotation;
  const { x, y, z } = presetAngles(cameraPreset);
  // The preset's y gives the latitude, its x and z the others with their signs turned: an x of 45
  // becomes a `lonDeg` of 315.
  return { latDeg: inTurn(y), lonDeg: inTurn(-x), revDeg: inTurn(-z) };
}

export const turnSection: SectionMaker = (editor, _, painted) => {
  const solid = painted.filter(({ kind }) => !flat.has(kind));
  if (solid.length === 0) return [];
  const fields = new SpaceFields(editor, solid, tr('3-D Rotation'));
  // All three angles are written, starting from the turn that is seen. From latitude 35, longitude
  // 315 and revolution 0, typing 10 for X gives 35, 10 and 0, so what came from the camera isn't
  // lost.
  const axis = (id: string, label: string, key: keyof SphereRotation) =>
    fields.number(
      id,
      label,
      of => rotationOf(of)[key],
      [0, 360, '°'],
      value => ({
        cameraRotation: { ...rotationOf(fields.now), [key]: value },
      }),
    );
  // The first object's camera decides whether there is a field for perspective, and its preset
  // supplies the angle for objects without their own.
  const { cameraPreset = frontCamera } = fields.now;
  // Only these get the switch for flat text. It is written to their ids through `editor.format`,
  // not through `fields.take`, because `flatText` lies beside the `threeD` part and not in it.
  const holders = solid.filter(({ format }) => format.marginLeftPt !== undefined);
  return [
    {
      label: tr('3-D Rotation'),
      fields: [
        cameraField(fields, tr('Preset')),
        axis('turnX', tr('X Rotation'), 'lonDeg'),
        axis('turnY', tr('Y Rotation'), 'latDeg'),
        axis('turnZ', tr('Z Rotation'), 'revDeg'),
        ...(cameraPreset.startsWith('perspective')
          ? [
              fields.number(
                'perspective',
                tr('Perspective'),
                of => of.cameraFovDeg ?? presetAngles(cameraPreset).fov,
                [0, 120, '°'],
                cameraFovDeg => ({ cameraFovDeg }),
              ),
            ]
          : []),
        ...(holders.length > 0
          ? [
              formatField<boolean>(
                {
                  id: 'flatText',
                  label: tr('Keep Text Flat'),
                  kind: 'switch',
                  value: holders.every(({ format }) => format.flatText),
                },
                flatText =>
                  editor.format(
                    tr('3-D Rotation'),
                    holders.map(({ id }) => id),
                    { flatText },
                  ),
              ),
            ]
          : []),
      ],
    },
  ];
};
