// Days and times as texts of a document say them.
import { typedDate } from '#docx/read/fields/values/typed-values.ts';
import { fieldDatePicture } from './date-language.ts';

const time = /(?:T|,? +)(\d{1,2}):(\d\d)(?::(\d\d)(?:[.,]\d+)?)?(?: ?([ap])\.?m\.?)?$/i;

/** Day and month stand in the order of the language; a time may follow. */
export function dayIn(text: string, language: string): Date | undefined {
  const said = time.exec(text.trim());
  const picture = language === '' ? '' : fieldDatePicture('date', language);
  const day = typedDate(said ? text.trim().slice(0, said.index) : text, picture, language);
  if (!day || !said) return day;
  const [hours = 0, minutes, seconds = 0] = said.slice(1, 4).map(each => (each ? Number(each) : undefined));
  const half = said[4]?.toLowerCase();
  if (hours > (half ? 12 : 23) || minutes! > 59) return undefined;
  const hour = half ? (hours % 12) + (half === 'p' ? 12 : 0) : hours;
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), hour, minutes, seconds);
}
