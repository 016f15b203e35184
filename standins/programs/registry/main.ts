/** The registry tool of Windows, whose registry holds one value here: whether the taskbar is light. */
const THEME = 'SystemUsesLightTheme';

if (process.argv.at(-1) === THEME) {
  console.log(`\r\n    ${THEME}    REG_DWORD    0x${process.env.NORIVA_COLOURS === 'dark' ? 0 : 1}\r`);
} else {
  console.error('ERROR: The system was unable to find the specified registry key or value.');
  process.exitCode = 1;
}

export {};
