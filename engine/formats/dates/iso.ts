// Dates as some workbooks store them: "2024-03-01T12:00:00".
import { serialFromYmd } from './serials.ts';

const form = /^(?:(\d{4})-(\d\d)-(\d\d))?(?:T?(\d\d):(\d\d)(?::(\d\d(?:\.\d+)?))?)?Z?$/;

/** The serial of an ISO 8601 date, time or both; nothing for other text. */
export function serialFromIso(text: string, date1904: boolean): number | undefined {
  const found = form.exec(text.trim());
  if (!found || found[0] === '') return undefined;
  const [year, month, day, hours, minutes, seconds] = found.slice(1).map(part => Number(part ?? 0));
  const date = found[1] ? serialFromYmd(date1904 ? 1904 : 1900, year, month, day) : 0;
  return date === undefined ? undefined : date + (hours * 3600 + minutes * 60 + seconds) / 86_400;
}
