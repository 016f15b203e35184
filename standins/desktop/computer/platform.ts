/**
 * Which system the application believes it runs on. Both macOS and Windows must be tried out on any machine,
 * so `NORIVA_PLAYS` names the one to play; without it a Mac or a PC is itself and anything else plays Windows,
 * whose keys it has. Linux is played only when it is named, for whoever tries Electron there.
 */
const SYSTEMS = ['darwin', 'win32', 'linux'] as const;
/** Those that the application is made for. */
export type PlayedPlatform = Exclude<(typeof SYSTEMS)[number], 'linux'>;

/** The system that is really underneath, for what starts programs and finds files. */
export const machine = process.platform;

const unasked = machine === 'darwin' ? machine : 'win32';
export const played = SYSTEMS.find((system) => system === process.env.NORIVA_PLAYS) ?? unasked;

Object.defineProperty(process, 'platform', { value: played });
process.getSystemVersion = () => ({ darwin: '26.0.1', win32: '10.0.26100', linux: '6.8.0' })[played];

/** Whether windows are drawn for a person to see. Tests ask for none. */
export const shown = process.env.NORIVA_HEADLESS !== '1';
