/** The page that Claude made about the slow tests, with the picture beside it. */
const SHARES = [
  ['Making databases', 421, '#c9552f'],
  ['The tests themselves', 80, '#3c7d8c'],
  ['Waiting for payments', 40, '#d9a441'],
] as const;
/**
 * The longest bar is 421 * 1.2 = 505.2 wide and starts at 160, so it ends at 665.2, inside the
 * picture's width of 700. A share above 450 seconds would need a smaller factor.
 */
const PIXELS_PER_SECOND = 1.2;

/**
 * Rows are 44 apart, so the third bar reaches from 102 to 132 of the height of 150. A fourth would
 * start at 146 and be cut off.
 */
export const testTimesPicture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 700 150" font-family="system-ui" font-size="14">
${SHARES.map(
  ([name, seconds, color], row) => `  <text x="0" y="${34 + row * 44}">${name}</text>
  <rect x="160" y="${14 + row * 44}" width="${seconds * PIXELS_PER_SECOND}" height="30" rx="4" fill="${color}"/>`,
).join('\n')}
</svg>
`;

/**
 * The 541 seconds in the text are typed in, not added up from the shares (421 + 80 + 40), so both
 * must change together.
 */
export const testTimesPage = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Where nine minutes go</title>
<style>
  body { font: 16px/1.5 system-ui; max-width: 44rem; margin: 3rem auto; padding: 0 1.5rem; color: #22303a }
  img { width: 100% }
  td { padding: .25rem 1.5rem .25rem 0 }
</style>
<h1>Where nine minutes go</h1>
<p>148 test files, 541 seconds on Daniel’s machine.</p>
<img src="test-times.svg" alt="Making databases takes most of the time">
<table>
${SHARES.map(([name, seconds]) => `  <tr><td>${name}<td>${seconds} s`).join('\n')}
</table>
</html>
`;
