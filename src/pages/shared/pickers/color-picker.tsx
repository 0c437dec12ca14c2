// A color: the last one again at a click, or another from the theme, the standard ones, or the whole range.
import { Popover, PopoverSurface, PopoverTrigger } from '@fluentui/react-components';
import { type ReactNode, useState } from 'react';
import type { ColorChoice } from '#pages/workbench/commands.ts';
import { Icon } from '#pages/workbench/icon.tsx';
import { tr } from '#types/tr.ts';
import type { PickerProps } from './font-picker.tsx';

const standardColors: readonly ColorChoice[] = [
  { value: '#C00000', color: '#C00000', label: tr('Dark Red') },
  { value: '#FF0000', color: '#FF0000', label: tr('Red') },
  { value: '#FFC000', color: '#FFC000', label: tr('Orange') },
  { value: '#FFFF00', color: '#FFFF00', label: tr('Yellow') },
  { value: '#92D050', color: '#92D050', label: tr('Light Green') },
  { value: '#00B050', color: '#00B050', label: tr('Green') },
  { value: '#00B0F0', color: '#00B0F0', label: tr('Light Blue') },
  { value: '#0070C0', color: '#0070C0', label: tr('Blue') },
  { value: '#002060', color: '#002060', label: tr('Dark Blue') },
  { value: '#7030A0', color: '#7030A0', label: tr('Purple') },
];

export function ColorPicker({
  value,
  disabled,
  label,
  choose,
  icon,
  theme = [],
  none,
  automatic,
  first = '#FF0000',
}: PickerProps & {
  readonly icon: ReactNode;
  readonly theme?: readonly ColorChoice[];
  readonly none?: string;
  readonly automatic?: string;
  readonly first?: string;
}) {
  const [open, setOpen] = useState(false);
  const [last, setLast] = useState(first);
  const colorOf = (wanted: string) => theme.find(color => color.value === wanted)?.color ?? wanted;
  const take = (color: string) => {
    setLast(color);
    setOpen(false);
    choose(color);
  };
  return (
    <span className="color-picker">
      <button type="button" aria-label={label} title={label} disabled={disabled} onClick={() => choose(last)}>
        {icon}
        <span className="color-bar" style={{ background: colorOf(last) }} />
      </button>
      <Popover
        open={open}
        onOpenChange={(_, data) => setOpen(data.open)}
        positioning={{ position: 'below', align: 'start' }}
        trapFocus
      >
        <PopoverTrigger disableButtonEnhancement>
          <button
            type="button"
            className="color-more"
            aria-label={tr('{name}: more colors', { name: label })}
            data-key-tip=""
            disabled={disabled}
          >
            <Icon name="ChevronDown" />
          </button>
        </PopoverTrigger>
        <PopoverSurface className="color-choices">
          {automatic && (
            <button type="button" className="color-word" onClick={() => take(automatic)}>
              {tr('Automatic')}
            </button>
          )}
          {theme.length > 0 && <Swatches title={tr('Theme')} colors={theme} value={value} take={take} />}
          <Swatches title={tr('Standard')} colors={standardColors} value={value} take={take} />
          {none && (
            <button type="button" className="color-word" onClick={() => take(none)}>
              {tr('No Color')}
            </button>
          )}
          <label className="color-word">
            {tr('More Colors…')}
            <input
              type="color"
              defaultValue={/^#[\da-f]{6}$/i.test(value ?? '') ? value : '#2f6cb8'}
              onChange={event => setLast(event.target.value.toUpperCase())}
              onBlur={() => take(last)}
            />
          </label>
        </PopoverSurface>
      </Popover>
    </span>
  );
}

function Swatches({
  title,
  colors,
  value,
  take,
}: {
  readonly title: string;
  readonly colors: readonly ColorChoice[];
  readonly value: string | undefined;
  readonly take: (color: string) => void;
}) {
  return (
    <fieldset>
      <legend>{title}</legend>
      {colors.map(color => (
        <button
          key={color.value}
          type="button"
          className="swatch"
          aria-label={color.label}
          aria-pressed={color.value === value}
          title={color.label}
          style={{ background: color.color }}
          onClick={() => take(color.value)}
        />
      ))}
    </fieldset>
  );
}
