/*
 * Draws the whole bar from what the core last said, and nothing before a config has come. The
 * dictation, the setup, the ring's offer, the hover and a drag together decide the capsule, the
 * notice and the wanted shell. The wanted shell goes into the extent, the extent into the landing,
 * and the landing can still change which shell is drawn. Dock gets the hover, the drag's press and
 * the start of a handoff as props, while OpenSetup reads the stores again for itself.
 */
import type { BarConfig } from '../../main/dictation/bar/bar-bridge.ts';
import { useStore } from '../kit/data/store.ts';
import styles from './bar.module.css';
import { useBar, useBridgeState, useSetup } from './bar.ts';
import { Notice } from './messages/notice.tsx';
import { shownNotice } from './messages/notices.ts';
import { Toast } from './messages/toast.tsx';
import { RingInvitation } from './ring/ring-invitation.tsx';
import { isInvited } from './ring/ring-offer.ts';
import { RingSetupPanel } from './ring/ring-setup-panel.tsx';
import { DockTargets } from './room/dock-targets.tsx';
import { extentOf } from './room/extent-report.ts';
import { useDrag } from './room/use-drag.ts';
import { useLanding } from './room/use-landing.ts';
import { usePassThrough } from './room/use-pass-through.ts';
import { SetupDone, SetupPanel } from './setup/setup-panel.tsx';
import { Dock } from './shell/dock.tsx';
import { capsuleOf, shellOf } from './shell/shell-state.ts';
import { useHandoff } from './shell/use-handoff.ts';
import { useHover } from './shell/use-hover.ts';

export function DictationBarApp() {
  // The config is null until the first answer or event, and everything below can count on having
  // one.
  const { config } = useBridgeState();
  return config && <DictationBar config={config} />;
}

function DictationBar({ config }: { config: BarConfig }) {
  const known = useBridgeState();
  const setup = useSetup();
  const offer = useStore(useBar().ringOffer.state);
  const hover = useHover();
  const handoff = useHandoff(config.meetingLive);
  // Takes the hover's close, so the hover has to be set up before it.
  const drag = useDrag(config.blocked, hover.close);
  usePassThrough();

  const { state, heard } = known;
  const capsule = capsuleOf(state, heard);
  const notice = shownNotice(state, setup);
  // An open setup comes first, so the invitation is never drawn beside it.
  const invited = !setup.open && isInvited(known, offer);
  // The shell that the present state asks for, before the landing has its say.
  const wanted = shellOf({
    capsule,
    config,
    puck: drag.hasPuck,
    handoff: handoff.running,
    hovering: hover.hovering,
  });
  // Measured with the wanted shell and not the drawn one, because the drawn one depends on the
  // landing, which itself needs this extent. An invitation counts as a panel just as an open setup
  // does.
  const extent = extentOf({ dragging: drag.dragging, panel: setup.open || invited, state, shell: wanted });
  const { shrinking, crossing } = useLanding(config.dock, extent);
  // While the bar is shrinking, a handle is left out and drawn only when that is over. Other
  // shells are drawn at once.
  const shell = shrinking && wanted === 'handle' ? 'gone' : wanted;

  return (
    <div
      className={styles.page}
      data-dock={config.dock}
      data-shell={shell}
      data-crossing={crossing || undefined}
    >
      {setup.open && <OpenSetup config={config} />}
      {invited && <RingInvitation />}
      {notice && <Notice key={`${notice.kind} ${notice.historyId}`} notice={notice} />}
      {state.phase === 'cancelled' && <Toast key={state.undoUntil} undoUntil={state.undoUntil} />}
      <Dock
        shell={shell}
        capsule={capsule}
        config={config}
        hover={hover}
        onPress={drag.press}
        onMeetingPicked={handoff.begin}
      />
      {drag.hasPuck && <DockTargets blocked={config.blocked} pointer={drag.pointer} />}
    </div>
  );
}

function OpenSetup({ config }: { config: BarConfig }) {
  const { permissions, ring } = useBridgeState();
  const { ringStep, done } = useSetup();
  // Permissions arrive separately from the config, so an open setup may have to wait for them with
  // nothing drawn.
  if (!permissions) return null;
  // The ring's step comes before the question whether the setup is done, and draws nothing where
  // the ring is unknown or not supported.
  if (ringStep)
    return ring?.supported && <RingSetupPanel ring={ring} config={config} permissions={permissions} />;
  return done ? <SetupDone config={config} /> : <SetupPanel config={config} permissions={permissions} />;
}
