// A color: the last one again at a click, or another from the theme, the standard ones, or the whole range.
import { type ReactNode, useState } from 'react';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { tr } from '#types/tr.ts';
import type { ColorOffer } from './color-choices.tsx';
import { ColorPopover } from './color-popover.tsx';
import type { PickerProps } from './typed-choice.ts';

export function ColorPicker({
  value,
  disabled,
  label,
  choose,
  icon,
  theme = [],
  only,
  none,
  automatic,
  first = '#FF0000',
}: PickerProps & ColorOffer & { readonly icon: ReactNode; readonly first?: string }) {
  // Starts as `first` and changes only through `take`; a new `value` from outside marks a color in
  // the popover but leaves the bar as it is.
  const [last, setLast] = useState(first);
  // A theme color's value is a reference that CSS can't read, so the bar needs the `color` beside
  // it. A standard color isn't in these lists and is its own CSS text.
  const colorOf = (wanted: string) => (only ?? theme).find(color => color.value === wanted)?.color ?? wanted;
  // Choices from the popover are kept here, so that the left button can repeat them.
  const take = (color: string) => {
    setLast(color);
    choose(color);
  };
  return (
    <span className="color-picker">
      <button type="button" title={label} disabled={disabled} onClick={() => choose(last)}>
        {icon}
        <span className="color-bar" style={{ background: colorOf(last) }} />
      </button>
      <ColorPopover value={value} theme={theme} only={only} none={none} automatic={automatic} choose={take}>
        <button
          type="button"
          className="color-more"
          aria-label={tr('{name}: more colors', { name: label })}
          data-key-tip=""
          disabled={disabled}
        >
          <Icon name="ChevronDown" />
        </button>
      </ColorPopover>
    </span>
  );
}
