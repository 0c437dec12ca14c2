// What functions, truth values, errors and the parts of tables are called in German.
import { functionRecords } from '#xlsx/functions/registry.ts';

const errors = '#N/A #NV|#VALUE! #WERT!|#REF! #BEZUG!|#NUM! #ZAHL!|#SPILL! #ÜBERLAUF!|#CALC! #KALK!';

const pairs = (text: string) =>
  text
    .trim()
    .split(/[|\n]/)
    .map(pair => pair.split(' ') as [english: string, german: string]);

const germanFunctions = [...functionRecords].flatMap(([name, { german }]): [string, string][] =>
  german ? [[name, german]] : [],
);

export const germanNames = {
  functions: germanFunctions,
  booleans: [
    ['TRUE', 'WAHR'],
    ['FALSE', 'FALSCH'],
  ] as [string, string][],
  errors: pairs(errors),
  tableParts: [
    ['#All', '#Alle'],
    ['#Data', '#Daten'],
    ['#Headers', '#Kopfzeilen'],
    ['#Totals', '#Ergebnisse'],
    ['#This Row', '#Diese Zeile'],
  ] as [string, string][],
};
