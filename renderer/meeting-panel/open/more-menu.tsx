/*
 * Draws the open panel's menu, one step at a time, from the page's `more` store. The first step
 * holds the meeting's choices and leads to the devices or to the question about discarding. Device
 * choices go to the core with the meeting's id, and the check marks are drawn from the devices
 * that the meeting's state reports.
 */
import type { PanelDevices, PanelMeeting } from '../../../main/live/panel/panel-messages.ts';
import { useStore } from '../../kit/data/store.ts';
import { bridge, t } from '../bridge.ts';
import { Menu, MenuItem, MenuSection } from '../controls/menu.tsx';
import { page } from '../page.ts';
import { offersUseAfter } from '../transcript/live-text.ts';
import { choose } from '../transcript/live-text-controls.tsx';
import { useLive } from '../transcript/use-reader.ts';
import styles from './open-panel.module.css';

export function MoreMenu({ meeting }: { meeting: PanelMeeting }) {
  const step = useStore(page.more);
  // The store can also hold `confirm`, which the panel's footer draws, so this menu gives way to
  // the question.
  if (step !== 'menu' && step !== 'devices') return null;
  // The key makes each step a new menu, so nothing of the first step's elements carries over into
  // the devices.
  return (
    <Menu key={step} label={t('meeting-panel.more')} className={styles.menu}>
      {step === 'devices' ? <DevicesMenu meeting={meeting} /> : <Choices meetingId={meeting.meetingId} />}
    </Menu>
  );
}

function Choices({ meetingId }: { meetingId: string }) {
  // Read here and not in `MoreMenu`, so live updates are followed just while this step is shown.
  const update = useLive(meetingId);
  return (
    <>
      <MenuItem submenu label={t('meeting-helper.microphone')} action={() => page.more.set('devices')} />
      {offersUseAfter(update) && (
        <>
          <hr />
          <MenuItem
            label={t('meeting-panel.use-after')}
            subtitle={t('meeting-panel.use-after-hint')}
            action={() => choose('after', meetingId)}
          />
        </>
      )}
      <MenuItem label={t('meeting-panel.start-new')} action={() => bridge.act('startNew')} />
      <hr />
      <MenuItem danger label={t('meeting-panel.discard')} action={() => page.more.set('confirm')} />
    </>
  );
}

function DevicesMenu({ meeting: { meetingId, app, devices } }: { meeting: PanelMeeting }) {
  // Names the device that automatic choice stands for when it is known, and otherwise says just
  // that the choice is automatic.
  const automatic = devices.automatic
    ? t('meeting-helper.automatic-device', { device: devices.automatic })
    : t('meeting-helper.automatic');
  // Gives the two sound items their check mark and action, so that both come from the same value.
  // Nothing is marked on a click itself: the mark moves when a new state brings other `devices`.
  const sound = (meetingAudio: PanelDevices['meetingAudio']) => ({
    checked: devices.meetingAudio === meetingAudio,
    action: () => bridge.meeting({ type: 'meetingAudio', meetingId, meetingAudio }),
  });

  // Automatic choice is listed first, as an input whose `uid` is null. It matches a `microphone`
  // of null and is sent as null; the empty string serves just as its React key. Sound from the
  // application alone is offered when `appAudio` is set and the application is known.
  return (
    <>
      <MenuSection title={t('meeting-helper.microphone')}>
        {[{ uid: null, name: automatic }, ...devices.inputs].map(({ uid, name }) => (
          <MenuItem
            key={uid ?? ''}
            label={name}
            checked={devices.microphone === uid}
            action={() => bridge.meeting({ type: 'microphone', meetingId, microphone: uid })}
          />
        ))}
      </MenuSection>
      <hr />
      <MenuSection title={t('meeting-helper.meeting-audio')}>
        <MenuItem label={t('meeting-helper.all-sound')} {...sound('all')} />
        {devices.appAudio && app && (
          <MenuItem label={t('meeting-helper.only-app', { app })} {...sound('app')} />
        )}
      </MenuSection>
      <hr />
      <MenuItem label={t('meeting-helper.settings')} action={() => bridge.act('settings')} />
    </>
  );
}
