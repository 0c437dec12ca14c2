// Has each page import the library's components from the packages where they are, past the one that gathers all of
// them: the bundler would give every page what any page uses, and a window would start later.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'esbuild';
import { root } from './install.mjs';

const gathering = '@fluentui/react-components';
const imports = new RegExp(`import \\{([^}]*)\\} from '${gathering}';`, 'g');

export function directComponents(): Plugin {
  return {
    name: 'direct-components',
    setup(build) {
      const homes = componentHomes();
      build.onLoad({ filter: /[\\/]src[\\/]pages[\\/].*\.tsx?$/ }, ({ path }) => {
        const source = readFileSync(path, 'utf8');
        if (!source.includes(gathering)) return undefined;
        const contents = source.replace(imports, (_, names: string) => importsOf(names, homes));
        return { contents, loader: path.endsWith('x') ? 'tsx' : 'ts' };
      });
    },
  };
}

interface Home {
  readonly from: string;
  /** The name that the component has there. */
  readonly name: string;
}

function componentHomes(): ReadonlyMap<string, Home> {
  const index = readFileSync(join(root, 'node_modules', gathering, 'lib/index.js'), 'utf8');
  const exported = index
    .replace(/\/\/.*|\/\*[\s\S]*?\*\//g, '')
    .matchAll(/export \{([^}]*)\} from "([^"]+)"/g);
  return new Map(
    [...exported].flatMap(([, names = '', from = '']) =>
      listed(names).map(entry => {
        const [name = '', as = name] = entry.split(' as ');
        return [as, { from, name }] as const;
      }),
    ),
  );
}

/** On one line, so that errors are told with the lines of the source. Names without a home are types. */
const importsOf = (names: string, homes: ReadonlyMap<string, Home>): string =>
  listed(names)
    .flatMap(name => {
      const home = homes.get(name);
      return home ? [`import { ${home.name} as ${name} } from '${home.from}';`] : [];
    })
    .join(' ') + '\n'.repeat(names.split('\n').length - 1);

const listed = (names: string): readonly string[] =>
  names
    .split(',')
    .map(name => name.trim())
    .filter(Boolean);
