// What functions, truth values, errors and the parts of tables are called in German.
import { functionRecords } from '#xlsx/functions/registry.ts';
import { germanBooleans, germanErrors } from './value-names.ts';

const germanFunctions = [...functionRecords].flatMap(([name, { german }]): [string, string][] =>
  german ? [[name, german]] : [],
);

export const germanNames = {
  functions: germanFunctions,
  booleans: germanBooleans,
  errors: germanErrors,
  tableParts: [
    ['#All', '#Alle'],
    ['#Data', '#Daten'],
    ['#Headers', '#Kopfzeilen'],
    ['#Totals', '#Ergebnisse'],
    ['#This Row', '#Diese Zeile'],
  ] as [string, string][],
};
