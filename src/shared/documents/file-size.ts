// How a file's size is told.
import { tr } from '#types/tr.ts';

const units = ['bytes', 'KB', 'MB', 'GB', 'TB'];

/** Such as "1.4 GB"; the number follows the rules of `locale`. */
export function fileSize(bytes: number, locale?: string): string {
  let value = bytes;
  let unit = 0;
  while (value >= 1024 && unit < units.length - 1) {
    value /= 1024;
    unit += 1;
  }
  const maximumFractionDigits = unit >= 3 && value < 100 ? 1 : 0;
  return `${new Intl.NumberFormat(locale, { maximumFractionDigits }).format(value)} ${unit === 0 ? tr('bytes') : units[unit]}`;
}
