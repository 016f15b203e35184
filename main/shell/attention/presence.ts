/** Whether the person is at the computer: a banner that nobody sees is only in the way later. */
import type { PowerMonitor } from 'electron';
import { repeat } from '../../base/repeat.ts';
import type { Schedule } from '../../base/schedule.ts';

const IDLE_AFTER_SECONDS = 300;
const CHECK_MS = 5_000;

export interface PresenceDeps {
  /** What the system says after so many seconds without any input. */
  state: (idleAfterSeconds: number) => ReturnType<PowerMonitor['getSystemIdleState']>;
  power: {
    on(event: 'suspend', listener: () => void): unknown;
    on(event: 'resume', listener: () => void): unknown;
  };
  onChange: (idle: boolean) => void;
  schedule: Schedule;
}

export function createPresence({ state, power, onChange, schedule }: PresenceDeps) {
  let asleep = false;
  let told = false;

  const idle = () => asleep || ['idle', 'locked'].includes(state(IDLE_AFTER_SECONDS));

  function check(): void {
    const now = idle();
    if (now === told) return;
    told = now;
    onChange(now);
  }

  const sleep = (begins: boolean) => () => {
    asleep = begins;
    check();
  };
  power.on('suspend', sleep(true));
  power.on('resume', sleep(false));
  repeat(schedule, check, CHECK_MS);

  return { idle };
}
