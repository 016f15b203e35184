/** Runs before anything else, and in any Node: an older one couldn't even read the other scripts. */
const { engines } = require('../package.json');

const oldest = engines.node.replace('>=', '');
if (process.versions.node.localeCompare(oldest, 'en', { numeric: true }) < 0) {
  console.error(`Noriva needs Node.js ${oldest} or later, and this is ${process.versions.node}.`);
  process.exit(1);
}
