/**
 * In the place of PowerShell, which is given two scripts. One asks where the computer is. The other scans for programs
 * that use audio, where the application of the room's call records and plays; it has no input, and ends with the
 * process that started it.
 */
import { type Call, followCall } from '../room.ts';

const MICROPHONE = '{0.0.1.00000000}.{6f1c7c1e-52a4-4f0b-9d3e-0a7b1c2d3e4f}';
const SCAN_MS = 1_000;

let call: Call | undefined;

function scan(): void {
  try {
    process.kill(Number(process.env.NORIVA_PARENT_PID), 0);
  } catch {
    process.exit();
  }
  console.log(JSON.stringify({ apps: call ? [programOf(call)] : [], captureEndpoints: [MICROPHONE] }));
}

function programOf({ name, exe }: Call) {
  return {
    path: `C:\\Program Files\\${name}\\${exe}`,
    name,
    input: true,
    output: true,
    inputEndpoints: [MICROPHONE],
    window: [200, 120, 960, 600],
  };
}

function keepScanning(): void {
  process.stdout.on('error', () => process.exit());
  setInterval(scan, SCAN_MS);
  followCall((next) => {
    call = next;
    scan();
  });
}

const script = Buffer.from(process.argv.at(-1) ?? '', 'base64').toString('utf16le');
if (script.includes('GeoCoordinateWatcher')) {
  const location = { latitude: 53.5511, longitude: 9.9937, capturedAt: new Date().toISOString() };
  console.log(JSON.stringify({ access: 'granted', location }));
} else keepScanning();
