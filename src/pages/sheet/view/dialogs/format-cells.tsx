// All of a cell format in one dialog. What nobody touches stays as it is in each selected cell.
import { Field, Tab } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { ChoiceField } from '#pages/shared/dialogs/choices.tsx';
import { DialogTabs } from '#pages/shared/dialogs/dialog-tabs.tsx';
import { NumberSpinner } from '#pages/shared/dialogs/number-spinner.tsx';
import { FontPicker } from '#pages/shared/pickers/font-picker.tsx';
import { SizePicker } from '#pages/shared/pickers/size-picker.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { tr } from '#types/tr.ts';
import type { BorderBox } from '#xlsx/edit/cells/looks/borders.ts';
import type {
  CellStyle,
  ColorChoice,
  HorizontalAlignment,
  StylePatch,
  Underline,
  VerticalAlignment,
} from '#xlsx/model/style.ts';
import { BorderPart } from './format/border-part.tsx';
import { type Change, Check, Color, type PartProps } from './format/fields.tsx';
import { NumberPart } from './format/number-part.tsx';

/**
 * The ids of the tabs, also used by callers to open the dialog at a certain one.
 */
export type FormatPage = 'number' | 'alignment' | 'font' | 'border' | 'fill' | 'protection';

/** What gets another format: cells, or a named style. */
export interface FormatTarget {
  /** As it looks now; of several cells, the active one. */
  readonly style: CellStyle;
  /** It has no lines inside. */
  readonly single: boolean;
  /**
   * Gets only what was changed. Lines come apart from the patch, as a box with its sides and
   * diagonals.
   */
  take(patch: StylePatch, box: BorderBox): unknown;
  /** The person closes the dialog without a change. */
  cancel?(): void;
}

/**
 * Does nothing while there is no sheet. The style and whether a single cell is selected are read
 * once, at opening.
 */
export function openFormatCells(view: SheetRooms, page: FormatPage = 'number'): void {
  const { sheet } = view;
  if (!sheet) return;
  const { style, selected } = sheet;
  openFormat(
    view,
    {
      style,
      single: selected.single,
      // Patch and lines go out as one edit, with the box under the name `frame`.
      take: (patch, frame) => view.client.edit({ op: 'format_cells', ...patch, frame }),
    },
    page,
  );
}

/**
 * The dialog for any target: the caller decides through `take` what becomes of the patch.
 */
export const openFormat = (view: SheetRooms, target: FormatTarget, page: FormatPage = 'number'): void =>
  view.openDialog(() => <FormatCells view={view} target={target} page={page} />);

/**
 * The order here is the order of the tabs. Each id needs its part in `FormatCells`, or its tab
 * stays empty.
 */
const pages: readonly (readonly [FormatPage, string])[] = [
  ['number', tr('Number')],
  ['alignment', tr('Alignment')],
  ['font', tr('Font')],
  ['border', tr('Border')],
  ['fill', tr('Fill')],
  ['protection', tr('Protection')],
];

/** What one of the cells has says little of several, so that only a single one shows its lines. */
function firstBox({ single, style: { borders } }: FormatTarget): BorderBox {
  if (!single) return {};
  // The style has one diagonal line and two flags for its directions, the box an entry for each
  // direction. A diagonal with both flags thus appears twice, and one without a flag not at all.
  // Sides without a line get no entry.
  const { left, right, top, bottom, diagonal, diagonalUp, diagonalDown } = borders;
  return {
    ...(left && { left }),
    ...(right && { right }),
    ...(top && { top }),
    ...(bottom && { bottom }),
    ...(diagonal && diagonalUp && { diagonalUp: diagonal }),
    ...(diagonal && diagonalDown && { diagonalDown: diagonal }),
  };
}

function FormatCells({
  view,
  target,
  page,
}: {
  readonly view: SheetRooms;
  readonly target: FormatTarget;
  readonly page: FormatPage;
}) {
  const { style, single } = target;
  const [shown, setShown] = useState(page);
  // Both begin empty and are not filled from the style, because what they hold is what the target
  // takes. They live here rather than in the parts, since a part is removed when another tab is
  // turned to and would lose its changes.
  const [patch, setPatch] = useState<StylePatch>({});
  const [box, setBox] = useState<BorderBox>({});
  // Later changes win, property by property. Font and protection are merged one level deeper: bold
  // and then italic leaves both in the patch, where a plain spread would keep only italic. A
  // property given as undefined overwrites the earlier one, which `FillPart` relies on.
  const change: Change = next =>
    setPatch(before => ({
      ...before,
      ...next,
      ...(next.font && { font: { ...before.font, ...next.font } }),
      ...(next.protection && { protection: { ...before.protection, ...next.protection } }),
    }));
  const part = { style, patch, change };
  // Only the part of the front tab is rendered. `cancelled` is passed on only if the target wants
  // to know about it.
  return (
    <AskedDialog
      view={view}
      title={tr('Format Cells')}
      width={600}
      agree={() => target.take(patch, box)}
      {...(target.cancel && { cancelled: () => target.cancel!() })}
    >
      <DialogTabs front={shown} turn={setShown}>
        {pages.map(([id, label]) => (
          <Tab key={id} value={id}>
            {label}
          </Tab>
        ))}
      </DialogTabs>
      <div className="format-part">
        {shown === 'number' && <NumberPart {...part} view={view} />}
        {shown === 'alignment' && <AlignmentPart {...part} />}
        {shown === 'font' && <FontPart {...part} />}
        {shown === 'border' && (
          <BorderPart box={box} setBox={setBox} first={firstBox(target)} single={single} />
        )}
        {shown === 'fill' && <FillPart {...part} />}
        {shown === 'protection' && <ProtectionPart {...part} />}
      </div>
    </AskedDialog>
  );
}

const horizontal: readonly (readonly [HorizontalAlignment, string])[] = [
  ['general', tr('General')],
  ['left', tr('Left')],
  ['center', tr('Center')],
  ['right', tr('Right')],
  ['fill', tr('Fill')],
  ['justify', tr('Justify')],
  ['centerContinuous', tr('Center Across Selection')],
  ['distributed', tr('Distributed')],
];
const vertical: readonly (readonly [VerticalAlignment, string])[] = [
  ['top', tr('Top')],
  ['center', tr('Center')],
  ['bottom', tr('Bottom')],
  ['justify', tr('Justify')],
  ['distributed', tr('Distributed')],
];

function AlignmentPart({ style, patch, change }: PartProps) {
  // Shows the style with the changes so far on top. The patch itself gets only the property that a
  // control changes.
  const now = { ...style, ...patch };
  // Stacked letters are no angle, so the spinner shows 0 for them.
  const turn = now.textRotation === 'stacked' ? 0 : now.textRotation;
  // Degrees and stacked letters write the same property, so setting one ends the other: choosing
  // 45 unticks the box, and unticking it goes back to 0. An emptied spinner counts as 0.
  return (
    <>
      <ChoiceField
        label={tr('Horizontal')}
        value={now.horizontal}
        choices={horizontal}
        choose={value => change({ horizontal: value })}
      />
      <ChoiceField
        label={tr('Vertical')}
        value={now.vertical}
        choices={vertical}
        choose={value => change({ vertical: value })}
      />
      <Field label={tr('Indent')}>
        <NumberSpinner
          min={0}
          max={250}
          value={now.indent}
          onChange={(_, { value }) => change({ indent: value ?? 0 })}
        />
      </Field>
      <Field label={tr('Degrees')}>
        <NumberSpinner
          min={-90}
          max={90}
          value={turn}
          onChange={(_, { value }) => change({ textRotation: value ?? 0 })}
        />
      </Field>
      <Check
        label={tr('Stacked letters')}
        on={now.textRotation === 'stacked'}
        set={on => change({ textRotation: on ? 'stacked' : 0 })}
      />
      <Check label={tr('Wrap text')} on={now.wrap} set={wrap => change({ wrap })} />
      <Check label={tr('Shrink to fit')} on={now.shrinkToFit} set={shrinkToFit => change({ shrinkToFit })} />
    </>
  );
}

/**
 * A select needs a value for no underline; `FontPart` turns `none` into null before it goes into
 * the patch.
 */
const underlines: readonly (readonly [Underline | 'none', string])[] = [
  ['none', tr('None')],
  ['single', tr('Single')],
  ['double', tr('Double')],
  ['singleAccounting', tr('Single Accounting')],
  ['doubleAccounting', tr('Double Accounting')],
];

function FontPart({ style: { font }, patch, change }: PartProps) {
  // The font is nested in the patch, so it is laid over the style's font separately.
  const now = { ...font, ...patch.font };
  // Passes on a single property of the font; `change` adds it to those changed before.
  const set = (next: StylePatch['font']) => change({ font: next });
  // Null takes a property away, whereas one missing from the patch stays as it is in each cell.
  // Superscript and subscript share `verticalAlign`, so ticking one unticks the other. A font
  // color that is not text, such as one of the theme, is shown as black, but enters the patch only
  // when a color is picked.
  return (
    <>
      <div className="format-row">
        <FontPicker
          keepsTyped
          label={tr('Font')}
          value={now.family}
          disabled={false}
          choose={family => set({ family })}
        />
        <SizePicker
          label={tr('Font Size')}
          value={String(now.size)}
          disabled={false}
          choose={size => set({ size: Number(size) })}
        />
      </div>
      <ChoiceField
        label={tr('Underline')}
        value={now.underline ?? 'none'}
        choices={underlines}
        choose={value => set({ underline: value === 'none' ? null : value })}
      />
      <Color
        label={tr('Color')}
        value={typeof now.color === 'string' ? now.color : '#000000'}
        set={color => set({ color })}
      />
      <Check label={tr('Bold')} on={now.bold === true} set={bold => set({ bold })} />
      <Check label={tr('Italic')} on={now.italic === true} set={italic => set({ italic })} />
      <Check label={tr('Strikethrough')} on={now.strike === true} set={strike => set({ strike })} />
      <Check
        label={tr('Superscript')}
        on={now.verticalAlign === 'superscript'}
        set={on => set({ verticalAlign: on ? 'superscript' : null })}
      />
      <Check
        label={tr('Subscript')}
        on={now.verticalAlign === 'subscript'}
        set={on => set({ verticalAlign: on ? 'subscript' : null })}
      />
    </>
  );
}

/**
 * The ids go into the patch as they are, except `solid`, which `FillPart` writes as a plain fill.
 */
const patterns: readonly (readonly [string, string])[] = [
  ['solid', tr('Solid ¦pattern')],
  ['darkGray', tr('75 % gray')],
  ['mediumGray', tr('50 % gray')],
  ['lightGray', tr('25 % gray')],
  ['gray125', tr('12.5 % gray')],
  ['gray0625', tr('6.25 % gray')],
  ['darkHorizontal', tr('Horizontal stripes')],
  ['darkVertical', tr('Vertical stripes')],
  ['darkDown', tr('Stripes down')],
  ['darkUp', tr('Stripes up')],
  ['darkGrid', tr('Checkerboard')],
  ['darkTrellis', tr('Trellis')],
  ['lightHorizontal', tr('Thin horizontal stripes')],
  ['lightVertical', tr('Thin vertical stripes')],
  ['lightDown', tr('Thin stripes down')],
  ['lightUp', tr('Thin stripes up')],
  ['lightGrid', tr('Thin grid')],
  ['lightTrellis', tr('Thin trellis')],
];

/**
 * The color fields show only colors written with a number sign. One that points into the theme
 * gets the fallback.
 */
const textOf = (color: ColorChoice | undefined, fallback: string) =>
  typeof color === 'string' && color.startsWith('#') ? color : fallback;

/**
 * All three are set even for a solid fill, so that a change of one can spread the others without
 * gaps.
 */
interface ShownFill {
  readonly pattern: string;
  readonly background: string;
  readonly foreground: string;
}

/**
 * What was changed in the dialog comes before what the cell has, and a pattern before a plain
 * fill. Undefined means that nothing is filled.
 */
function fillNow({ fill }: CellStyle, patch: StylePatch): ShownFill | undefined {
  if (patch.pattern) {
    const { pattern, background, foreground } = patch.pattern;
    return { pattern, background: textOf(background, '#FFFFFF'), foreground: textOf(foreground, '#000000') };
  }
  // Null says that the fill was taken away here; undefined says that it was not touched, and the
  // style below decides.
  if (patch.fill === null) return undefined;
  const plain = { pattern: 'solid', foreground: '#000000' };
  if (patch.fill !== undefined) return { ...plain, background: textOf(patch.fill, '#FFFFFF') };
  if (fill?.kind === 'solid') return { ...plain, background: fill.color };
  // Whatever is neither solid nor a pattern, including no fill at all, is shown as not filled.
  if (fill?.kind !== 'pattern') return undefined;
  const { pattern, background = '#FFFFFF', foreground = '#000000' } = fill;
  return { pattern, background, foreground };
}

function FillPart({ style, patch, change }: PartProps) {
  const now = fillNow(style, patch);
  // Each branch names both `fill` and `pattern`, so that the one not meant is overwritten in the
  // patch. Otherwise an earlier pattern would stay and `fillNow` would prefer it. Choosing
  // `darkGrid` on a yellow solid fill clears `fill` and gives a pattern with yellow behind and
  // black in front; going back to solid makes `fill` yellow again.
  const set = (next: ShownFill | undefined) => {
    if (!next) change({ fill: null, pattern: undefined });
    else if (next.pattern === 'solid') change({ fill: next.background, pattern: undefined });
    else change({ fill: undefined, pattern: next });
  };
  // Used when the box is ticked, and also when a background or pattern is chosen while nothing is
  // filled. Choosing stripes first thus gives black stripes on yellow.
  const first = { pattern: 'solid', background: '#FFFF00', foreground: '#000000' };
  // The second color matters only with a pattern, so its field is hidden for a solid fill.
  return (
    <>
      <Check label={tr('Filled')} on={now !== undefined} set={on => set(on ? first : undefined)} />
      <Color
        label={tr('Background')}
        value={now?.background ?? '#FFFFFF'}
        set={background => set({ ...(now ?? first), background })}
      />
      <ChoiceField
        label={tr('Pattern')}
        value={now?.pattern ?? 'solid'}
        choices={patterns}
        choose={pattern => set({ ...(now ?? first), pattern })}
      />
      {now && now.pattern !== 'solid' && (
        <Color
          label={tr('Pattern color')}
          value={now.foreground}
          set={foreground => set({ ...now, foreground })}
        />
      )}
    </>
  );
}

function ProtectionPart({ style, patch, change }: PartProps) {
  // Merged apart from the rest, as protection is nested like the font. Each box sends only its own
  // property, so locking cells leaves untouched whether their formulas are hidden.
  const now = { ...style.protection, ...patch.protection };
  return (
    <>
      <Check label={tr('Locked')} on={now.locked} set={locked => change({ protection: { locked } })} />
      <Check
        label={tr('Formula hidden')}
        on={now.hidden}
        set={hidden => change({ protection: { hidden } })}
      />
      <p>{tr('Both count only while the sheet is protected.')}</p>
    </>
  );
}
