/*
 * Draws the settings that belong to the computer, from the appearance down to the updates. The
 * state comes from useGeneral, and useOptimistic lays choices over it that are still being sent,
 * so the controls draw from the result and not from what was read. The appearance, language and
 * login controls go through change, while the shortcuts get mutate itself. Both ways share one
 * problem text, which is shown at the end of the page.
 */
import { type ReactNode, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { LANGUAGE_NAMES, type LanguageChoice } from '../../../catalogs/languages.ts';
import { APPEARANCES, type GeneralState } from '../../../main/shell/settings/general-state.ts';
import { useApi } from '../../kit/api.tsx';
import { SegmentedControl } from '../../kit/controls/segmented-control.tsx';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { SettingsSkeleton } from '../../kit/feedback/skeleton.tsx';
import { onThis } from '../../kit/formats/device-wording.ts';
import { isWindows } from '../../kit/platform.ts';
import { useGeneral } from '../../kit/status/general.ts';
import { t } from '../../kit/translator.ts';
import { ChoiceMenu } from '../rows/choice-menu.tsx';
import { InView } from '../rows/in-view.tsx';
import { Row, RowButton, ToggleRow } from '../rows/row.tsx';
import { Alert, Rows, Section } from '../rows/section.tsx';
import { ShortcutsGroup } from './shortcuts-group.tsx';
import { UpdateRow } from './update-row.tsx';

/**
 * Translated once, as the module loads, and not on each render. A value added to APPEARANCES needs
 * a text under its own key, as 'dark' would need 'settings.general.appearance-dark'.
 */
const APPEARANCE_CHOICES = APPEARANCES.map((value) => ({
  value,
  label: t(`settings.general.appearance-${value}`),
}));

/** A language goes by its own name, so that it is found by those who read no other. */
const LANGUAGE_CHOICES: { value: LanguageChoice; label: string }[] = [
  { value: 'system', label: t('settings.general.language-system') },
  { value: 'en-US', label: LANGUAGE_NAMES['en-US'] },
  { value: 'ja-JP', label: LANGUAGE_NAMES['ja-JP'] },
  { value: 'zh-TW', label: LANGUAGE_NAMES['zh-TW'] },
];

interface GeneralPageProps {
  /** The user asked for updates, and wants to see what came of it. */
  revealUpdates?: boolean;
  /**
   * Called right after the scroll, so that the owner can turn revealUpdates off again.
   */
  onUpdatesVisible?: () => void;
}

/** What holds for this computer, whoever is signed in. */
export function GeneralPage({ revealUpdates = false, onUpdatesVisible = () => {} }: GeneralPageProps) {
  const { general } = useApi();
  const read = useGeneral();
  const { shown, problem, mutate } = useOptimistic(read.data, read.set);
  // There is nothing to draw before the first read has come in. Hooks have to stay above this
  // return, or their number would differ between renders.
  if (!shown) return <SettingsSkeleton rows={4} />;

  /** Changes one setting. Each is a lane of its own: the newest choice says whether it failed. */
  function change(lane: string, next: Partial<GeneralState>, send: () => Promise<GeneralState>) {
    mutate({
      lane,
      // Only the given fields are laid over the state: { openAtLogin: true } leaves the language
      // and the shortcuts as they are.
      change: (state) => ({ ...state, ...next }),
      send,
      // The answer is a whole GeneralState and replaces the guess, so fields other than the one
      // that was changed may come back different too.
      settle: (_, answer) => answer,
      failed: t('settings.change-failed'),
    });
  }

  // The problem is also the key of its InView: another text mounts it anew, while the same text
  // keeps the one that is there.
  return (
    <>
      <Section caption={t('settings.general.appearance')}>
        <SegmentedControl
          radio
          label={t('settings.general.appearance')}
          options={APPEARANCE_CHOICES}
          value={shown.appearance}
          onChange={(appearance) => {
            // Compared with the value on show, which already includes a choice still under way, so
            // pressing the same one twice sends it once.
            if (appearance !== shown.appearance)
              change('appearance', { appearance }, () => general.setAppearance(appearance));
          }}
        />
      </Section>
      <Section caption={t('settings.general.language')}>
        <Rows>
          <Row title={t('settings.general.language-app')} detail={t('settings.general.language-detail')}>
            <ChoiceMenu
              name={(choice) => t('settings.general.language-choice', { choice })}
              value={shown.language}
              options={LANGUAGE_CHOICES}
              onChoose={(language) => change('language', { language }, () => general.setLanguage(language))}
            />
          </Row>
        </Rows>
      </Section>
      <Section caption={onThis(t('settings.general.this-computer'))}>
        <Rows>
          <LoginRow
            {...shown}
            onChange={(openAtLogin) =>
              change('login', { openAtLogin }, () => general.setOpenAtLogin(openAtLogin))
            }
          />
          {shown.notificationsRefused && <NotificationsRow />}
        </Rows>
      </Section>
      <ShortcutsGroup shortcuts={shown.shortcuts} mutate={mutate} />
      <Revealed when={revealUpdates} onVisible={onUpdatesVisible}>
        <Section caption={t('settings.general.updates')}>
          <Rows>
            <UpdateRow version={shown.version} update={shown.update} />
          </Rows>
        </Section>
      </Revealed>
      {problem && (
        <InView key={problem}>
          <Alert>{problem}</Alert>
        </InView>
      )}
    </>
  );
}

interface LoginRowProps extends Pick<GeneralState, 'openAtLogin' | 'loginReason'> {
  onChange: (on: boolean) => void;
}

/**
 * The reason, where there is one, takes the place of the usual detail, whether or not the row can
 * be switched.
 */
function LoginRow({ openAtLogin, loginReason, onChange }: LoginRowProps) {
  const text = {
    title: t('settings.general.open-at-login'),
    detail: loginReason ?? t('settings.general.open-at-login-detail'),
  };
  // Null means that there is nothing to switch, so only the text is drawn. The check has to be for
  // null itself, since false still needs its toggle, switched off.
  return openAtLogin === null ? (
    <Row {...text} />
  ) : (
    <ToggleRow {...text} checked={openAtLogin} onChange={onChange} />
  );
}

/**
 * Drawn only while notifications are refused. The button merely opens the system's own settings,
 * and a failure to open them is dropped without a message.
 */
function NotificationsRow() {
  const { general } = useApi();
  return (
    <Row
      title={t('settings.general.notifications-off')}
      detail={
        isWindows
          ? t('settings.general.windows-notifications-off-detail')
          : t('settings.general.notifications-off-detail')
      }
    >
      <RowButton onClick={() => general.openNotificationSettings().catch(() => {})}>
        {isWindows ? t('settings.general.open-windows-settings') : t('settings.general.open-system-settings')}
      </RowButton>
    </Row>
  );
}

interface RevealedProps {
  when: boolean;
  onVisible: () => void;
  children: ReactNode;
}

/** Is scrolled into view once, before it is first seen anywhere else. */
function Revealed({ when, onVisible, children }: RevealedProps) {
  const place = useRef<HTMLDivElement>(null);
  // Keeps the callback out of the dependencies. The settings view passes a new function on each
  // render, and depending on it would scroll again for as long as when stays true.
  const visible = useEffectEvent(onVisible);
  useLayoutEffect(() => {
    if (!when) return;
    // 'nearest' scrolls no further than needed, and not at all if the section is already in full
    // view.
    place.current?.scrollIntoView({ block: 'nearest' });
    // Comes after the scroll, because it may set when to false. The effect then runs once more and
    // returns at its first line.
    visible();
  }, [when]);
  // The wrapper is there whatever when says, so the children aren't mounted anew as it changes.
  return <div ref={place}>{children}</div>;
}
