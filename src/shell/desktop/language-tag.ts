// The language of the desktop, as a BCP 47 tag.

export function languageTag(): string {
  const { LC_ALL, LC_MESSAGES, LANG } = process.env;
  const named = (LC_ALL || LC_MESSAGES || LANG || '').split('.')[0].replace('_', '-');
  return /^[a-z]{2,3}(-\w+)?$/i.test(named) ? named : new Intl.DateTimeFormat().resolvedOptions().locale;
}
