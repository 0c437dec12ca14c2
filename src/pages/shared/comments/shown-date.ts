import { region } from '#pages/shared/settings/settings.ts';

/** When something was written, as people read it; nothing for a date that no calendar knows. */
export function shownDate(date: string | undefined): string {
  const written = date ? new Date(date) : undefined;
  if (!written || Number.isNaN(written.getTime())) return '';
  return written.toLocaleString(region(), { dateStyle: 'medium', timeStyle: 'short' });
}
