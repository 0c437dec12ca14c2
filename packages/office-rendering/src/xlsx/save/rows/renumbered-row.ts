// Stored rows at another place: only the addresses in their tags are written anew.
import { columnName, columnNumber } from '#xlsx/model/address.ts';

const tags = /<(?:[\w.-]+:)?(?:row|c)(?=[\s/>])[^<>]*>/g;
const place = /(\sr=["'])([A-Za-z]*)\d+(["'])/;
const cells = /<((?:[\w.-]+:)?c)(?=[\s/>])[^<>]*?(?:\/>|>[\s\S]*?<\/\1\s*>)/g;
const spans = /\sspans=(?:"[^"]*"|'[^']*')/;

/**
 * The markup of a row with another number. `columnOf` gives the new place of a column, 0 for one that is gone; it is
 * left out when columns stay. Nothing when a cell doesn't say where it is.
 */
export function renumberedRow(
  markup: string,
  row: number,
  columnOf?: (column: number) => number,
): string | undefined {
  let complete = true;
  const kept = columnOf
    ? markup.replace(spans, '').replace(cells, cell => {
        const found = place.exec(cell.slice(0, cell.indexOf('>')));
        return found && columnOf(columnNumber(found[2])) === 0 ? '' : cell;
      })
    : markup;
  const written = kept.replace(tags, tag => {
    const found = place.exec(tag);
    if (!found) {
      complete = false;
      return tag;
    }
    const [whole, open, letters, close] = found;
    const column = letters && columnOf ? columnName(columnOf(columnNumber(letters))) : letters;
    return tag.slice(0, found.index) + open + column + row + close + tag.slice(found.index + whole.length);
  });
  return complete ? written : undefined;
}
