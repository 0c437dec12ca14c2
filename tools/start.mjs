// `npm start [FILES…]`: installs what is missing, builds what changed, and opens the application.
import module from 'node:module';
import { join, resolve } from 'node:path';
import { installBrowser, installPackages, isOwnNode, ownNode, root, run } from './install.mjs';

installPackages();
installBrowser();
const from = process.env.INIT_CWD ?? process.cwd();
const args = process.argv.slice(2).map(arg => (arg.startsWith('-') ? arg : resolve(from, arg)));
if (isOwnNode()) {
  process.argv.splice(2, args.length, ...args);
  // Sources are read as they are; the next start finds what that took.
  module.enableCompileCache(join(root, 'node_modules', '.cache', 'compiled'));
  await import('./launch.ts');
} else run(ownNode, ['tools/start.mjs', ...args]);
