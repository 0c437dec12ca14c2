// All of a cell format in one dialog. What nobody touches stays as it is in each selected cell.
import {
  Button,
  Checkbox,
  Dialog,
  DialogActions,
  DialogBody,
  DialogContent,
  DialogSurface,
  DialogTitle,
  Field,
  Input,
  Select,
  SpinButton,
  Tab,
  TabList,
} from '@fluentui/react-components';
import { type ReactNode, useState } from 'react';
import { FontPicker } from '#pages/shared/pickers/font-picker.tsx';
import { SizePicker } from '#pages/shared/pickers/size-picker.tsx';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import type {
  CellStyle,
  HorizontalAlignment,
  StylePatch,
  Underline,
  VerticalAlignment,
} from '#xlsx/model/style.ts';
import { usualNumberFormats } from './number-formats.ts';

type Change = (patch: StylePatch) => void;

interface PartProps {
  readonly style: CellStyle;
  readonly patch: StylePatch;
  readonly change: Change;
}

export function openFormatCells(view: SheetView): void {
  const style = view.sheet?.style;
  if (!style) return;
  const close = () => view.openDialog(undefined);
  view.openDialog(() => (
    <FormatCells style={style} close={close} apply={patch => view.do(view.client.run('format', patch))} />
  ));
}

const parts = [
  ['number', tr('Number'), NumberPart],
  ['alignment', tr('Alignment'), AlignmentPart],
  ['font', tr('Font'), FontPart],
  ['fill', tr('Fill'), FillPart],
  ['protection', tr('Protection'), ProtectionPart],
] as const;

function FormatCells({
  style,
  close,
  apply,
}: {
  readonly style: CellStyle;
  readonly close: () => void;
  readonly apply: Change;
}) {
  const [shown, setShown] = useState<string>('number');
  const [patch, setPatch] = useState<StylePatch>({});
  const change: Change = next =>
    setPatch(before => ({
      ...before,
      ...next,
      ...(next.font && { font: { ...before.font, ...next.font } }),
      ...(next.protection && { protection: { ...before.protection, ...next.protection } }),
    }));
  const Part = parts.find(([id]) => id === shown)![2];
  const agree = () => {
    if (Object.keys(patch).length > 0) apply(patch);
    close();
  };
  return (
    <Dialog open onOpenChange={close}>
      <DialogSurface style={{ width: 520 }}>
        <DialogBody>
          <DialogTitle>{tr('Format Cells')}</DialogTitle>
          <DialogContent>
            <TabList selectedValue={shown} onTabSelect={(_, { value }) => setShown(String(value))}>
              {parts.map(([id, label]) => (
                <Tab key={id} value={id}>
                  {label}
                </Tab>
              ))}
            </TabList>
            <div className="format-part">
              <Part style={style} patch={patch} change={change} />
            </div>
          </DialogContent>
          <DialogActions>
            <Button onClick={close}>{tr('Cancel')}</Button>
            <Button appearance="primary" onClick={agree}>
              {tr('OK')}
            </Button>
          </DialogActions>
        </DialogBody>
      </DialogSurface>
    </Dialog>
  );
}

function NumberPart({ style, patch, change }: PartProps) {
  const code = patch.numberFormat ?? style.numberFormat;
  return (
    <>
      <div className="format-list" role="listbox" aria-label={tr('Usual formats')}>
        {usualNumberFormats.map(({ code: each, label }) => (
          <button
            key={each}
            type="button"
            role="option"
            aria-selected={each === code}
            onClick={() => change({ numberFormat: each })}
          >
            <span>{label}</span>
            <code>{each}</code>
          </button>
        ))}
      </div>
      <Field label={tr('Format code')}>
        <Input value={code} onChange={(_, { value }) => change({ numberFormat: value || 'General' })} />
      </Field>
    </>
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
  const now = { ...style, ...patch };
  const turn = now.textRotation === 'stacked' ? 0 : now.textRotation;
  return (
    <>
      <Choice
        label={tr('Horizontal')}
        value={now.horizontal}
        choices={horizontal}
        choose={value => change({ horizontal: value })}
      />
      <Choice
        label={tr('Vertical')}
        value={now.vertical}
        choices={vertical}
        choose={value => change({ vertical: value })}
      />
      <Field label={tr('Indent')}>
        <SpinButton
          min={0}
          max={250}
          value={now.indent}
          onChange={(_, { value }) => change({ indent: value ?? 0 })}
        />
      </Field>
      <Field label={tr('Degrees')}>
        <SpinButton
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

const underlines: readonly (readonly [Underline | 'none', string])[] = [
  ['none', tr('None')],
  ['single', tr('Single')],
  ['double', tr('Double')],
  ['singleAccounting', tr('Single Accounting')],
  ['doubleAccounting', tr('Double Accounting')],
];

function FontPart({ style: { font }, patch, change }: PartProps) {
  const now = { ...font, ...patch.font };
  const set = (next: StylePatch['font']) => change({ font: next });
  return (
    <>
      <div className="format-row">
        <FontPicker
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
      <Choice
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

function FillPart({ style, patch, change }: PartProps) {
  const stored = style.fill?.kind === 'solid' ? style.fill.color : undefined;
  const now = patch.fill === undefined ? stored : patch.fill;
  return (
    <>
      <Check
        label={tr('Filled')}
        on={typeof now === 'string'}
        set={on => change({ fill: on ? '#FFFF00' : null })}
      />
      <Color
        label={tr('Color')}
        value={typeof now === 'string' ? now : '#FFFFFF'}
        set={fill => change({ fill })}
      />
    </>
  );
}

function ProtectionPart({ style, patch, change }: PartProps) {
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

function Choice<Value extends string>({
  label,
  value,
  choices,
  choose,
}: {
  readonly label: string;
  readonly value: Value;
  readonly choices: readonly (readonly [Value, string])[];
  readonly choose: (value: Value) => void;
}): ReactNode {
  return (
    <Field label={label}>
      <Select value={value} onChange={(_, change) => choose(change.value as Value)}>
        {choices.map(([id, name]) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </Select>
    </Field>
  );
}

function Check({
  label,
  on,
  set,
}: {
  readonly label: string;
  readonly on: boolean;
  readonly set: (on: boolean) => void;
}) {
  return <Checkbox label={label} checked={on} onChange={(_, { checked }) => set(checked === true)} />;
}

function Color({
  label,
  value,
  set,
}: {
  readonly label: string;
  readonly value: string;
  readonly set: (color: string) => void;
}) {
  return (
    <Field label={label}>
      <input type="color" value={value} onChange={event => set(event.target.value.toUpperCase())} />
    </Field>
  );
}
