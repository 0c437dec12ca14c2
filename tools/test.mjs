// `npm test`: installs what is missing, then checks the whole project.
import { installBrowser, installPackages, ownNode, run } from './install.mjs';

installPackages();
installBrowser();
run(ownNode, ['tools/check.ts']);
