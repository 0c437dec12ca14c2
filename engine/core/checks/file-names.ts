// The names that files know, such as those of preset shapes. `node tools/schemas/names.ts FOLDER` makes their table.
import data from './file-names.data.json' with { type: 'json' };
import { type Check, named } from './value-checks.ts';

export const fileNames = (type: keyof typeof data): readonly string[] => data[type].split(' ');

/** One of the names of a type, where a model or a script wrote it. */
export const namedAs = (type: keyof typeof data): Check<unknown> => named(fileNames(type));
