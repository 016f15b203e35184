/** Keeps the system from putting the application to sleep under a running turn, and tells the daemon when it sleeps. */
import type { PowerSaveBlocker } from 'electron';

export interface AgentPowerDeps {
  blocker: Pick<PowerSaveBlocker, 'start' | 'stop'>;
  monitor: {
    on(event: 'suspend', listener: () => void): unknown;
    on(event: 'resume', listener: () => void): unknown;
  };
  setAsleep: (asleep: boolean) => void;
}

export interface AgentPower {
  turnsRunning: (count: number) => void;
}

export function createAgentPower({ blocker, monitor, setAsleep }: AgentPowerDeps): AgentPower {
  let hold: number | undefined;
  monitor.on('suspend', () => setAsleep(true));
  monitor.on('resume', () => setAsleep(false));

  return {
    turnsRunning(count) {
      if (count > 0) {
        hold ??= blocker.start('prevent-app-suspension');
      } else if (hold !== undefined) {
        blocker.stop(hold);
        hold = undefined;
      }
    },
  };
}
