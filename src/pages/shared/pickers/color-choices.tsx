// The colors that every color menu offers: the theme's, the standard ones, and the whole range.
import { useEffect, useRef } from 'react';
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';
import { colorName } from './color-name.ts';
import { moveAmongTiles } from './tile-keys.ts';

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

/** Where no theme brings them. */
const grays: readonly ColorChoice[] = [0, 5, 15, 25, 35, 50, 65, 75, 85, 100].map(percent => {
  const part = Math.round(255 * (1 - percent / 100))
    .toString(16)
    .toUpperCase()
    .padStart(2, '0');
  const names: Readonly<Record<number, string>> = { 0: tr('White'), 100: tr('Black') };
  const color = `#${part}${part}${part}`;
  return { value: color, color, label: names[percent] ?? tr('Gray, {percent} %', { percent }) };
});

export interface ColorOffer {
  /** The document's own colors. */
  readonly theme?: readonly ColorChoice[] | undefined;
  /** There are no others than these. */
  readonly only?: readonly ColorChoice[] | undefined;
  /** How having no color is called, which is chosen as `none`; without it, there must be one. */
  readonly none?: string | undefined;
  /** How leaving the color to the program is called, which is chosen as `auto`. */
  readonly automatic?: string | undefined;
}

const groupsOf = (
  theme: readonly ColorChoice[],
  only: readonly ColorChoice[] | undefined,
): readonly (readonly [title: string, colors: readonly ColorChoice[]])[] =>
  only
    ? [[tr('Colors'), only]]
    : [theme.length > 0 ? [tr('Theme'), theme] : [tr('Gray'), grays], [tr('Standard'), standardColors]];

export function ColorChoices({
  value,
  take,
  theme = [],
  only,
  none,
  automatic,
}: ColorOffer & { readonly value: string | undefined; readonly take: (color: string) => void }) {
  const mixed = useRef<string>(undefined);
  const takeMixed = useRef(() => {});
  takeMixed.current = () => {
    const color = mixed.current;
    mixed.current = undefined;
    if (color) take(color);
  };
  // A click beside the menu takes away the field before it hears that it lost the keyboard.
  useEffect(() => () => takeMixed.current(), []);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: arrows go from color to color, Tab from group to group
    <div
      className="color-groups"
      onKeyDown={event => {
        if (event.key === 'Escape') mixed.current = undefined;
        moveAmongTiles(event);
      }}
    >
      {automatic && (
        <button type="button" className="color-word" onClick={() => take('auto')}>
          {automatic}
        </button>
      )}
      {groupsOf(theme, only).map(([title, colors]) => (
        <Swatches key={title} title={title} colors={colors} value={value} take={take} />
      ))}
      {none && (
        <button type="button" className="color-word" onClick={() => take('none')}>
          {none}
        </button>
      )}
      {!only && (
        <label className="color-word">
          {tr('More Colors…')}
          <input
            type="color"
            defaultValue={/^#[\da-f]{6}$/i.test(value ?? '') ? value : '#2f6cb8'}
            onChange={event => {
              mixed.current = event.target.value.toUpperCase();
            }}
            onBlur={() => takeMixed.current()}
          />
        </label>
      )}
    </div>
  );
}

/** `Accent 1` alone doesn't tell which color that is. */
function toldColor({ label, color, value }: ColorChoice): string {
  const name = color === value ? undefined : colorName(color);
  return name && name !== label ? `${label} (${name})` : label;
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
  const chosen = colors.findIndex(color => color.value === value);
  return (
    <fieldset>
      <legend>{title}</legend>
      {colors.map((color, at) => (
        <button
          key={color.value}
          type="button"
          className="swatch"
          aria-pressed={color.value === value}
          title={toldColor(color)}
          tabIndex={at === Math.max(chosen, 0) ? 0 : -1}
          style={{ background: color.color }}
          onClick={() => take(color.value)}
        />
      ))}
    </fieldset>
  );
}
