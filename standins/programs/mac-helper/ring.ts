/** Mika's ring. It lets a computer in that knows the key which the device service has for it. */
import { randomUUID } from 'node:crypto';
import type { RingCommand } from '../../../main/dictation/ring/ring-messages.ts';
import { MIKA_ID, MIKAS_RING } from '../../services/accounts/mika/ring.ts';
import { write } from '../helper-link.ts';
import { captureDictation } from './microphone.ts';
import type { Part, Tell } from './part.ts';

const DEVICE_ID = '5f0c7b1e-3a92-4d6b-8c41-9e2d7a60b3f5';
const { sn, deviceName: name } = MIKAS_RING;
const mac = MIKAS_RING.bluetoothMac.toUpperCase();

export function createRing(tell: Tell): Part {
  // Before a person's eyes it is found when they look for it: the invitation would hide a part of the application.
  let isNear = process.env.NORIVA_HEADLESS === '1';
  // Names the current connection. Each connect draws a new one, and the ring's messages carry it,
  // apart from the scan's list of devices.
  let generation = '';
  let isReady = false;
  let presses = 0;
  // Lives from press to release. The id and stop are missing until the application accepts the
  // capture.
  let capture: { captureId: string; id?: string; stop?: () => void } | undefined;

  function become(state: string, reason?: string): void {
    // Any state but ready makes hear ignore the person's presses.
    isReady = state === 'ready';
    write({ type: 'ringStatus', generation, state, reason });
    tell({ type: 'ring', connected: isReady });
  }

  function tellPress(phase: 1 | 2 | 3): void {
    // The three phases of a press share this number; only phase 2 names it as its stream too, the
    // others send '0'.
    const pressId = String(presses);
    write({
      type: 'ringPress',
      generation,
      phase,
      pressId,
      stream: phase === 2 ? pressId : '0',
      sequence: phase,
    });
  }

  function press(): void {
    presses++;
    // Drawn anew for each press, so that an accept or stop meant for an earlier capture no longer
    // matches.
    capture = { captureId: randomUUID() };
    tellPress(1);
    tellPress(2);
    write({ type: 'ringCapture', generation, captureId: capture.captureId, state: 'started' });
  }

  function release(): void {
    if (!capture) return;
    const { captureId, id, stop } = capture;
    // Forgotten before the messages go out, so a second release finds nothing and ends nothing
    // twice.
    capture = undefined;
    write({ type: 'ringCapture', generation, captureId, state: 'stopping' });
    // The dictation's own stopped message goes out here, before ringEnded. A capture that was
    // never accepted has nothing to stop, and ends as failed.
    stop?.();
    write({ type: 'ringEnded', generation, captureId, id, integrity: id ? 'verified' : 'failed' });
    tellPress(3);
  }

  function obey(command: RingCommand): unknown {
    switch (command.action) {
      case 'scan': {
        const devices = isNear ? [{ id: DEVICE_ID, name, rssi: -52, mac }] : [];
        // The first scan comes back empty unless the run is headless, and the next one finds the
        // ring.
        isNear = true;
        return write({ type: 'ringDevices', complete: true, devices });
      }
      case 'connect':
        // Set before the first status, so that connecting already belongs to the new connection.
        generation = randomUUID();
        become('connecting');
        if (command.deviceId.toLowerCase() !== DEVICE_ID) return become('disconnected', 'not_found');
        become('preparing');
        return write({ type: 'ringAuthRequired', generation, userId: MIKA_ID, sn, mac, deviceId: DEVICE_ID });
      case 'auth':
        // A wrong key leaves isReady false, so the ring stays deaf to presses.
        if (command.bindKey !== `key-of-${sn}`) return become('blocked', 'auth_failed');
        become('ready');
        return write({ type: 'ringInfo', generation, battery: 82, firmware: '2.4.1' });
      case 'authReject':
        return become('blocked', command.reason);
      case 'disconnect':
        // An open capture is ended first, while the ring still counts as connected.
        release();
        return isReady && become('disconnected');
      case 'accept':
        // An accept that comes after the release, or for another press, starts no microphone.
        if (capture?.captureId !== command.captureId) return;
        // Written into the same object that release reads, which is how it later finds the id and
        // what to stop.
        return Object.assign(capture, { id: command.id, stop: captureDictation(command.id) });
      case 'stop':
        return capture?.captureId === command.captureId && release();
      case 'gestures': {
        const { configurationId, map } = command;
        const applied = { configurationId, appliedConfigurationId: configurationId, map };
        return write({ type: 'ringGestureConfig', generation, state: 'applied', ...applied });
      }
    }
  }

  return {
    obey: (command) => command.type === 'ring' && obey(command),
    hear(message) {
      if (message.type !== 'ring' || !isReady) return;
      // Runs for down and up alike: a second down without an up between them closes the old
      // capture before it opens a new one.
      release();
      if (message.down) press();
    },
  };
}
