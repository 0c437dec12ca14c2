// Where the definition of a report says that it stands.
import { type Position, rangeText } from '#xlsx/model/address.ts';
import { type RawElement, rawChild } from '#xlsx/raw-xml/element.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

/** Moves it by so many lines. */
export function moveLocation(definition: RawElement, { row, column }: Position): void {
  const location = rawChild(definition, 'location');
  const [range] = rangesIn(location?.attrs.get('ref') ?? '');
  if (!location || !range) return;
  const { top, left, bottom, right } = range;
  location.attrs.set(
    'ref',
    rangeText({ top: top + row, left: left + column, bottom: bottom + row, right: right + column }),
  );
}
