// `npm start [FILES…]`: installs what is missing, builds what changed, and opens the application.
import { resolve } from 'node:path';
import { installBrowser, installPackages, ownNode, run } from './install.mjs';

installPackages();
installBrowser();
const from = process.env.INIT_CWD ?? process.cwd();
const args = process.argv.slice(2).map(arg => (arg.startsWith('-') ? arg : resolve(from, arg)));
run(ownNode, ['tools/launch.ts', ...args]);
