/*
 * Draws the settings section that lists the user's connected accounts, or popular apps to begin
 * with while no account is listed. ConnectorsSection calls useConnect once and passes the result
 * down, so rows and sheets share one busy state and their problems show in one place. A row's menu
 * leads to Connectors, which holds either the slug of the app being managed or a pending change
 * and opens the sheet for it.
 */
import { useState } from 'react';
import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { ConnectorLogo } from '../../kit/connectors/connector-logo.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import { MoreButton } from '../rows/more-button.tsx';
import { ActionRow, RetryRow, Row, RowButton } from '../rows/row.tsx';
import { Alert, Note, Rows, Section } from '../rows/section.tsx';
import { type AccountChange, AccountSheet } from './account-sheet.tsx';
import { type AccountRow, accountName, accountRows } from './connector-accounts.ts';
import { ConnectorSheet } from './connector-sheet.tsx';
import { NeedsReconnecting } from './needs-reconnecting.tsx';
import { SkeletonRows } from './skeleton-rows.tsx';
import { type Connect, useConnect } from './use-connect.ts';
import type { HeldCatalog } from './use-connector-catalog.ts';

/**
 * With 8 accounts, 6 rows show and a further row offers all 8; with exactly 6 there is no such
 * row.
 */
const FIRST_ACCOUNTS = 6;

interface ConnectorsSectionProps {
  held: HeldCatalog;
  onBrowse: () => void;
}

/** The user's accounts of other apps; before there are any, the apps that most people begin with. */
export function ConnectorsSection({ held, onBrowse }: ConnectorsSectionProps) {
  const connecting = useConnect(held);
  // A problem with the held catalog takes precedence over one from connecting; only one is shown
  // at a time.
  const problem = held.problem ?? connecting.problem;
  return (
    <Section
      caption={t('noriva-ai.connectors')}
      action={
        <Button kind="link" size="small" onClick={onBrowse}>
          {t('connectors.browse')}
        </Button>
      }
    >
      <Rows>
        <Connectors held={held} connecting={connecting} />
      </Rows>
      <Note>{t('connectors.note')}</Note>
      {problem && <Alert>{problem}</Alert>}
    </Section>
  );
}

interface ConnectorsProps {
  held: HeldCatalog;
  connecting: Connect;
}

function Connectors({ held, connecting }: ConnectorsProps) {
  const { catalog, failed, reload } = held;
  const [showsAll, setShowsAll] = useState(false);
  // A slug and not an entry: the entry is looked up again on each draw, so the open sheet shows
  // the app's present accounts, and it goes away if the catalog no longer lists the app.
  const [managed, setManaged] = useState<string>();
  const [change, setChange] = useState<AccountChange>();
  if (failed) return <RetryRow text={t('connectors.load-failed')} onRetry={reload} />;
  if (!catalog) return <SkeletonRows />;

  // Accounts under way aren't among these rows, so the popular apps stay in view while the first
  // account is being connected.
  const accounts = accountRows(catalog);
  const managedEntry = catalog.connectors.find(({ slug }) => slug === managed);
  return (
    <>
      {accounts.length === 0 && <PopularRows held={held} connecting={connecting} />}
      {accounts.slice(0, showsAll ? undefined : FIRST_ACCOUNTS).map((row) => (
        <ConnectedRow
          key={`${row.entry.slug} ${row.account.id}`}
          row={row}
          connecting={connecting}
          onManage={() => {
            // The sheet shows held.problem too, so an earlier one is cleared before it opens.
            held.dismissProblem();
            setManaged(row.entry.slug);
          }}
          onChange={setChange}
        />
      ))}
      {accounts.length > FIRST_ACCOUNTS && !showsAll && (
        <ActionRow
          title={t('connectors.show-all', { count: accounts.length })}
          onClick={() => setShowsAll(true)}
        />
      )}
      {managedEntry && (
        <ConnectorSheet
          entry={managedEntry}
          held={held}
          connecting={connecting}
          onClose={() => setManaged(undefined)}
        />
      )}
      {change && <AccountSheet change={change} held={held} onClose={() => setChange(undefined)} />}
    </>
  );
}

/**
 * Offers the popular apps in the catalog's own order. Connectors draws it only once there is a
 * catalog; the optional steps are there because the type allows none.
 */
function PopularRows({ held: { catalog }, connecting: { busy, connect } }: ConnectorsProps) {
  const popular = catalog?.popular.flatMap((wanted) => {
    const entry = catalog.connectors.find(({ slug }) => slug === wanted);
    // Drops a slug that the catalog doesn't list, and an app with noAuth, since connecting is the
    // only thing these rows offer.
    return entry && !entry.noAuth ? [entry] : [];
  });
  return popular?.map((entry) => (
    <Row
      key={entry.slug}
      icon={<ConnectorLogo connector={entry} size={30} />}
      title={entry.name}
      detail={busy === entry.slug && t('connectors.states.connecting')}
    >
      <RowButton disabled={busy !== undefined} onClick={() => connect(entry)}>
        {t('connectors.sheet-connect')}
      </RowButton>
    </Row>
  ));
}

interface ConnectedRowProps {
  row: AccountRow;
  connecting: Connect;
  onManage: () => void;
  /**
   * Only records what is to be changed; the write waits until AccountSheet is confirmed or saved.
   */
  onChange: (change: AccountChange) => void;
}

/**
 * busy names an app and not an account, so if an app has two accounts, both rows say that it is
 * being connected.
 */
function ConnectedRow({ row, connecting: { busy, connect }, onManage, onChange }: ConnectedRowProps) {
  const { entry, account } = row;
  const name = accountName(entry, account);
  // Decides both the warning in place of the plain name and whether the reconnect button is there.
  const isBroken = account.state === 'reconnect_required';

  // Takes the ids of MENU; one that matches none of these does nothing, so a new menu entry needs
  // a branch here.
  function choose(id: string) {
    if (id === 'manage') onManage();
    // Comparing with the two words narrows the id to the kinds that AccountChange allows; the row
    // adds the entry and the account.
    if (id === 'rename' || id === 'disconnect') onChange({ kind: id, ...row });
  }

  return (
    <Row
      icon={<ConnectorLogo connector={entry} size={30} />}
      title={entry.name}
      detail={
        busy === entry.slug ? (
          t('connectors.states.connecting')
        ) : isBroken ? (
          <NeedsReconnecting>{t('connectors.needs-reconnect-named', { name })}</NeedsReconnecting>
        ) : (
          name
        )
      }
    >
      {isBroken && (
        <RowButton disabled={busy !== undefined} onClick={() => connect(entry, account)}>
          {t('connectors.sheet-reconnect')}
        </RowButton>
      )}
      <MoreButton
        name={`${entry.name} ${name}`}
        disabled={busy !== undefined}
        items={MENU}
        onChoose={choose}
      />
    </Row>
  );
}

/**
 * Shared by the rows, and read only when one is drawn, by which time the module has set it up
 * although it stands below its use.
 */
const MENU: MenuEntry[] = [
  { id: 'manage', label: t('connectors.menu.manage') },
  { id: 'rename', label: t('connectors.menu.rename') },
  { separator: true },
  { id: 'disconnect', label: t('connectors.menu.disconnect') },
];
