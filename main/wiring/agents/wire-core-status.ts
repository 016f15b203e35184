/** Who follows what runs on this computer, in the order in which they are told. */
import type { CoreStatus } from '../../agents/daemon/core-status.ts';
import type { DesktopCore } from '../../agents/daemon/desktop-core.ts';
import { pacedStatus } from '../../agents/daemon/paced-status.ts';
import type { Schedule } from '../../base/schedule.ts';
import { type Step, withoutWaiting } from '../../base/without-waiting.ts';

export interface CoreStatusFollowers {
  quietBanners: { release: Step };
  pushFeatures: Step;
  /** Tells the main windows. */
  coreChanged: (status: CoreStatus) => void;
  refreshMenus: Step;
  /** Which of the account's computers holds the ring. */
  ringHolder: (ring: CoreStatus['ring']) => unknown;
  meetingCapture: { reconcile: Step };
  syncLive: Step;
  dictationBar: { sync: Step };
}

const run = withoutWaiting('[core] a service could not follow the status:');

export function wireCoreStatus(
  core: Pick<DesktopCore, 'onStatusChange'>,
  { schedule, ...followers }: CoreStatusFollowers & { schedule: Schedule },
): void {
  const show = pacedStatus((status) => {
    run(() => followers.coreChanged(status));
    run(followers.refreshMenus);
  }, schedule);
  core.onStatusChange((status) => {
    run(() => followers.ringHolder(status.ring));
    run(followers.meetingCapture.reconcile);
    run(followers.syncLive);
    run(followers.dictationBar.sync);
    run(followers.quietBanners.release);
    run(followers.pushFeatures);
    show(status);
  });
}
