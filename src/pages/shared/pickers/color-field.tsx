// A color among the fields of a dialog.
import { createContext, useContext } from 'react';
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import type { ColorOffer } from './color-choices.tsx';
import { colorName } from './color-name.ts';
import { ColorPopover } from './color-popover.tsx';

/** What all fields of a dialog offer that name no theme of their own. */
export const OfferedColors = createContext<readonly ColorChoice[] | undefined>(undefined);

/**
 * `value` and what is chosen are written as `#RRGGBB`; colors of the theme are given as it offers them. `none` and `auto`
 * are values where the field has words for them.
 */
export function ColorField({
  label,
  value,
  theme,
  choose,
  ...words
}: Pick<ColorOffer, 'none' | 'automatic'> & {
  readonly label: string;
  readonly value: string;
  readonly theme?: readonly ColorChoice[] | undefined;
  readonly choose: (color: string) => void;
}) {
  const offered = useContext(OfferedColors);
  const colors = theme ?? offered;
  const word = value === 'none' ? words.none : value === 'auto' ? words.automatic : undefined;
  const { color, label: name } = colors?.find(each => each.value === value) ?? {
    color: word === undefined ? value : undefined,
    label: word ?? colorName(value) ?? value,
  };
  return (
    <ColorPopover {...words} value={value} theme={colors} choose={choose}>
      <button type="button" className="color-field" aria-label={`${label} ${name}`} title={label}>
        <span style={color === undefined ? undefined : { background: color }} />
        <Icon name="ChevronDown" />
      </button>
    </ColorPopover>
  );
}
