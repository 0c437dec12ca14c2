// The page of borders: a line is chosen, then the sides that get it. A side that has it already loses it.
import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { OptionList } from '#pages/shared/dialogs/option-list.tsx';
import { tr } from '#types/tr.ts';
import type { BorderBox, BoxSide } from '#xlsx/edit/cells/looks/borders.ts';
import type { BorderLine } from '#xlsx/model/style.ts';
import { Color } from './fields.tsx';

/**
 * The second entry is the CSS width and style with which the line is drawn, on the buttons and in
 * the preview. 'hair' and 'dotted' share '1px dotted', so on the buttons only their titles tell
 * them apart.
 */
const lines: readonly (readonly [BorderLine, string])[] = [
  ['thin', '1px solid'],
  ['hair', '1px dotted'],
  ['dotted', '1px dotted'],
  ['dashed', '1px dashed'],
  ['medium', '2px solid'],
  ['mediumDashed', '2px dashed'],
  ['thick', '3px solid'],
  ['double', '3px double'],
];
const lineNames: Readonly<Partial<Record<BorderLine, string>>> = {
  thin: tr('Thin'),
  hair: tr('Hair'),
  dotted: tr('Dotted'),
  dashed: tr('Dashed'),
  medium: tr('Medium'),
  mediumDashed: tr('Medium dashed'),
  thick: tr('Thick'),
  double: tr('Double'),
};

const sides: readonly (readonly [BoxSide, string])[] = [
  ['top', tr('Top')],
  ['horizontal', tr('Inside, across')],
  ['bottom', tr('Bottom')],
  ['left', tr('Left')],
  ['vertical', tr('Inside, down')],
  ['right', tr('Right')],
  ['diagonalUp', tr('Diagonal up')],
  ['diagonalDown', tr('Diagonal down')],
];
/**
 * With `inside` and the two diagonals these make up the eight sides that None clears.
 */
const outline: readonly BoxSide[] = ['top', 'bottom', 'left', 'right'];
/**
 * These need at least two cells, so their buttons are disabled when `single` is set.
 */
const inside: readonly BoxSide[] = ['horizontal', 'vertical'];

export function BorderPart({
  box,
  setBox,
  first,
  single,
}: {
  readonly box: BorderBox;
  /**
   * Gets the whole box each time, with the sides changed earlier still in it, not just the side
   * that was clicked.
   */
  readonly setBox: (box: BorderBox) => void;
  /** What the cells have now. */
  readonly first: BorderBox;
  /** A single cell has nothing inside. */
  readonly single: boolean;
}) {
  const [line, setLine] = useState<BorderLine>('thin');
  const [color, setColor] = useState('#000000');
  // A side in `box` wins over the one in `first`, even when it is null: the spread copies null
  // too, so a border that was taken away here does not come back from the cells.
  const now = { ...first, ...box };
  const css = new Map(lines);
  // Builds on `box` and not on `now`, so sides that nobody touched stay out of the change. Null
  // marks a side whose border is taken away: set(['top'], false) adds { top: null }.
  const set = (chosen: readonly BoxSide[], on: boolean) =>
    setBox({ ...box, ...Object.fromEntries(chosen.map(side => [side, on ? { line, color } : null])) });
  // Removes the side only if it has exactly the chosen line and color. With 'thick' chosen, a
  // click on a side that is 'thin' makes it thick, and a second click takes it away.
  const toggle = (side: BoxSide) => {
    const present = now[side];
    // A border without a color counts as black, as it does in `drawn`; otherwise a black line
    // without a stored color would be set again instead of removed.
    set([side], !(present?.line === line && (present.color ?? '#000000') === color));
  };
  // Gives the CSS border of a side for the preview: 'medium' without a color becomes '2px solid
  // #000000'. A line that `lines` does not list is drawn as '1px solid', and a side without a
  // border gives undefined, which leaves the style unset.
  const drawn = (side: BoxSide) => {
    const present = now[side];
    return present ? `${css.get(present.line) ?? '1px solid'} ${present.color ?? '#000000'}` : undefined;
  };
  return (
    <div className="border-part">
      <div>
        <OptionList className="format-list line-list" aria-label={tr('Line')}>
          {lines.map(([each, style]) => (
            <button
              key={each}
              type="button"
              role="option"
              aria-selected={each === line}
              title={lineNames[each]}
              onClick={() => setLine(each)}
            >
              <span style={{ borderTop: `${style} ${color}` }} />
            </button>
          ))}
        </OptionList>
        <Color label={tr('Color')} value={color} set={setColor} />
      </div>
      <div>
        <div className="border-presets">
          <Button
            size="small"
            onClick={() => set([...outline, ...inside, 'diagonalUp', 'diagonalDown'], false)}
          >
            {tr('None')}
          </Button>
          <Button size="small" onClick={() => set(outline, true)}>
            {tr('Outline')}
          </Button>
          <Button size="small" disabled={single} onClick={() => set(inside, true)}>
            {tr('Inside')}
          </Button>
        </div>
        <div className="border-preview">
          <span
            style={{
              borderTop: drawn('top'),
              borderBottom: drawn('bottom'),
              borderLeft: drawn('left'),
              borderRight: drawn('right'),
            }}
          >
            <i style={{ borderTop: drawn('horizontal') }} />
            <b style={{ borderLeft: drawn('vertical') }} />
          </span>
        </div>
        <div className="border-sides">
          {sides.map(([side, label]) => (
            <Button
              key={side}
              size="small"
              aria-pressed={Boolean(now[side])}
              appearance={now[side] ? 'primary' : 'secondary'}
              disabled={single && inside.includes(side)}
              onClick={() => toggle(side)}
            >
              {label}
            </Button>
          ))}
        </div>
      </div>
    </div>
  );
}
