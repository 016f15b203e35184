/** npm run tour: walks through the application on the example account, and writes a picture of each place to tour/. */
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { buildDatabase, installBrowser, installPackages, ROOT } from './prepare.mjs';

installPackages();
installBrowser();
await buildDatabase();

const { buildForThisRun, buildNode, scratchFolder } = await import('./build.mjs');
const folder = scratchFolder();
await Promise.all([buildForThisRun(), buildNode({ pictures: join(ROOT, 'e2e/tour/pictures.ts') }, folder)]);

const { takePictures } = await import(pathToFileURL(join(folder, 'pictures.js')).href);
await takePictures(process.argv.slice(2), join(ROOT, 'tour'));
