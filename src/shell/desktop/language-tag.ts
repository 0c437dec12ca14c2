// The language of the desktop, as a BCP 47 tag.

export function languageTag(): string {
  const { LC_ALL, LC_MESSAGES, LANG } = process.env;
  const named = (LC_ALL || LC_MESSAGES || LANG || '').split('.')[0].replace('_', '-');
  // Of all that knows the system's language, plural rules are made soonest: the browser's start waits for the answer.
  return /^[a-z]{2,3}(-\w+)?$/i.test(named) ? named : new Intl.PluralRules().resolvedOptions().locale;
}
