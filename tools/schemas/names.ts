// Makes the table of the names that files know, such as those of preset shapes: `node tools/schemas/names.ts FOLDER`, the
// folder with the schemas (*.xsd), writes it anew.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { attr, childElements, descendants } from '#core/xml/node.ts';
import { parseXml } from '#core/xml/parse.ts';
import { root } from '#tools/install.mjs';

const table = 'engine/core/checks/file-names.data.json';

/** By schema, the types whose names models write. */
const types: Readonly<Record<string, readonly string[]>> = {
  'dml-main': [
    ...['ShapeType', 'TextShapeType', 'PresetPatternVal', 'PresetColorVal', 'SchemeColorVal'],
    ...['PresetCameraType', 'LightRigType', 'PresetMaterialType', 'BevelPresetType'],
    ...['TextUnderlineType', 'TextAutonumberScheme', 'PresetLineDashVal'],
  ],
  pml: ['ViewType'],
  wml: ['Underline', 'Border', 'TabJc', 'NumberFormat', 'Shd', 'ThemeColor'],
  sml: [
    'BorderStyle',
    'PatternType',
    'UnderlineValues',
    'ConditionalFormattingOperator',
    'DynamicFilterType',
  ],
};

const [folder] = process.argv.slice(2);
if (folder === undefined) throw new Error('Which folder holds the schemas?');
const lines = Object.entries(types).flatMap(([file, wanted]) => {
  const schema = parseXml(readFileSync(join(folder, `${file}.xsd`)));
  const found = childElements(schema).filter(({ name }) => name === 'simpleType');
  return wanted.map(type => {
    const node = found.find(each => attr(each, 'name') === `ST_${type}`);
    if (!node) throw new Error(`${file} has no ST_${type}.`);
    const names = [...descendants(node, 'enumeration')].map(each => attr(each, 'value'));
    return `  "${type}": "${names.join(' ')}"`;
  });
});
writeFileSync(join(root, table), `{\n${lines.join(',\n')}\n}\n`);
console.log(`${table}: ${lines.length} types`);
