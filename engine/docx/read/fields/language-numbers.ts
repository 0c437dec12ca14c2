// Languages as fields name them: by a number.

const languages: Readonly<Record<string, string>> = {
  1029: 'cs-CZ',
  1030: 'da-DK',
  1031: 'de-DE',
  1032: 'el-GR',
  1033: 'en-US',
  1034: 'es-ES',
  1035: 'fi-FI',
  1036: 'fr-FR',
  1038: 'hu-HU',
  1040: 'it-IT',
  1043: 'nl-NL',
  1044: 'nb-NO',
  1045: 'pl-PL',
  1046: 'pt-BR',
  1048: 'ro-RO',
  1049: 'ru-RU',
  1050: 'hr-HR',
  1051: 'sk-SK',
  1053: 'sv-SE',
  1055: 'tr-TR',
  1060: 'sl-SI',
  2055: 'de-CH',
  2057: 'en-GB',
  2060: 'fr-BE',
  2067: 'nl-BE',
  2070: 'pt-PT',
  3079: 'de-AT',
  3081: 'en-AU',
  3082: 'es-ES',
  4105: 'en-CA',
  4108: 'fr-CH',
  6153: 'en-IE',
};

/** Nothing for one that has none here. */
export const languageNumber = (language: string | undefined): string | undefined =>
  Object.keys(languages).find(number => languages[number] === language);

/**
 * The number has to be spelled like the key, without blanks or leading zeros; one not listed gives
 * undefined. The way back may differ: 3082 gives es-ES, for which languageNumber finds 1034, since
 * integer keys are listed in ascending order.
 */
export const languageNumbered = (number: string): string | undefined => languages[number];
