// What new sheets of a workbook are called, with a number behind it, by the language.
export const sheetStems: Readonly<Record<string, string>> = {
  en: 'Sheet',
  de: 'Tabelle',
  fr: 'Feuil',
  es: 'Hoja',
  it: 'Foglio',
  pt: 'Planilha',
  nl: 'Blad',
  pl: 'Arkusz',
  sv: 'Blad',
  da: 'Ark',
  nb: 'Ark',
  fi: 'Taul',
  cs: 'List',
  tr: 'Sayfa',
  ru: 'Лист',
};
