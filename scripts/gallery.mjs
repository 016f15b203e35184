/**
 * npm run gallery: every picture, control, menu and sheet in all its states, to look at and to try. It follows the
 * files as they change.
 */
import { join } from 'node:path';
import { installPackages, ROOT } from './prepare.mjs';

installPackages();

const { createServer } = await import('vite');
const { default: react } = await import('@vitejs/plugin-react');

const server = await createServer({
  configFile: false,
  logLevel: 'warn',
  root: join(ROOT, 'renderer'),
  cacheDir: join(ROOT, 'node_modules/.cache/gallery'),
  plugins: [react()],
  server: { open: process.stdout.isTTY && '/gallery/' },
});
await server.listen();
const [address] = server.resolvedUrls?.local ?? [];
console.log(`The gallery is open at ${address}gallery/`);
