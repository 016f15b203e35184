/** Whose Noriva this is: how much of it is used, the way to its settings, and the way out. */
import { type ReactNode, useState } from 'react';
import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { useApi } from '../../kit/api.tsx';
import { Kbd } from '../../kit/controls/kbd.tsx';
import { shortcutLabel } from '../../kit/formats/shortcut-label.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { AccountAvatar } from '../../kit/marks/account-avatar.tsx';
import { accountLines } from '../../kit/status/account-lines.ts';
import { t } from '../../kit/translator.ts';
import { type AiUsage, aiUsageState, useAiUsage } from '../../kit/usage/ai-usage.ts';
import { AgentUsageRow, UsageLine } from '../../kit/usage/usage-line.tsx';
import { agentsHere } from '../../kit/usage/usage-windows.ts';
import { norivaRow } from '../../kit/usage/usage-words.ts';
import { WhatsNewSheet } from '../../notifications/whats-new/whats-new-sheet.tsx';
import { SignOutSheet } from '../../settings/account/sign-out-sheet.tsx';
import { useReportProblem } from '../../settings/report-problem/report-problem.tsx';
import { FootButton } from '../blocks/foot-button.tsx';
import { placeAbove } from '../blocks/menu-places.ts';
import { useInputs } from '../inputs.ts';
import { ThanksgivingBadge } from '../seasonal/thanksgiving-badge.tsx';
import { useThanksgiving } from '../seasonal/use-thanksgiving.ts';
import styles from './profile.module.css';

interface ProfileProps {
  auth: AuthState;
  onOpenSettings: () => void;
  /** Only while the card of first steps is hidden. */
  onGetStarted?: () => void;
}

export function Profile({ auth, onOpenSettings, onGetStarted }: ProfileProps) {
  const { agents } = useApi();
  const [leaving, setLeaving] = useState(false);
  const [showsNews, setShowsNews] = useState(false);
  const [openings, setOpenings] = useState(0);
  const week = useAiUsage(openings)?.usage;
  const reportProblem = useReportProblem();
  const isSeason = useThanksgiving();
  const { name, email, detail } = accountLines(auth);

  function refreshUsage() {
    setOpenings(openings + 1);
    agents.refreshUsage().catch(() => {});
  }

  return (
    <>
      <Popover
        kind="menu"
        label={t('account.menu')}
        className={styles.menu}
        place={(button) => ({ left: button.left, ...placeAbove(button, 4, window) })}
        trigger={({ open, toggle }) => (
          <FootButton
            picture={
              <span className={styles.avatar} data-splash-lands>
                <AccountAvatar auth={auth} />
                {isSeason && <ThanksgivingBadge />}
              </span>
            }
            name={name}
            detail={detail && <span aria-hidden="true">{detail}</span>}
            aria-haspopup="menu"
            aria-expanded={open}
            title={detail ? `${name}\n${detail}` : name}
            onClick={() => {
              if (!open) refreshUsage();
              toggle();
            }}
          >
            <Icon name="chevronDown" className={styles.chevron} />
          </FootButton>
        )}
      >
        {(close) => (
          <>
            <div className={styles.head}>
              <strong title={name}>{name}</strong>
              {email && email !== name && <small title={email}>{email}</small>}
            </div>
            <hr />
            <Usage week={week} />
            <Choice close={close} run={onOpenSettings}>
              {t('account.settings')}
              <Kbd>{shortcutLabel('⌘,')}</Kbd>
            </Choice>
            <Choice close={close} run={onGetStarted}>
              {t('learn-desktop.title')}
            </Choice>
            <Choice close={close} run={() => setShowsNews(true)}>
              {t('account.whats-new')}
            </Choice>
            <Choice close={close} run={reportProblem}>
              {t('account.report-problem')}
            </Choice>
            <hr />
            <Choice close={close} run={() => setLeaving(true)}>
              {t('account.sign-out')}
            </Choice>
          </>
        )}
      </Popover>
      {showsNews && <WhatsNewSheet onClose={() => setShowsNews(false)} />}
      {leaving && <SignOutSheet onCancel={() => setLeaving(false)} />}
    </>
  );
}

/** What can't be done isn't offered. */
function Choice({ run, close, children }: { run?: () => void; close: () => void; children: ReactNode }) {
  if (!run) return null;
  const choose = () => {
    close();
    run();
  };
  return (
    <button type="button" role="menuitem" onClick={choose}>
      {children}
    </button>
  );
}

function Usage({ week }: { week: AiUsage | undefined }) {
  const agents = agentsHere(useInputs().agents);
  if (!week && agents.length === 0) return null;
  return (
    <>
      {/* As an item that does nothing, so that the arrows reach it and it is read out. */}
      <div className={styles.usage} role="menuitem" aria-disabled tabIndex={-1}>
        {week && <UsageLine {...norivaRow(aiUsageState(week))} />}
        {agents.map((agent) => (
          <AgentUsageRow key={agent.provider} {...agent} />
        ))}
      </div>
      <hr />
    </>
  );
}
