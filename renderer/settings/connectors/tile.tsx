/*
 * Draws one catalog entry as a button with its logo, its name and, for some states, a small pill.
 */
import type { ConnectorEntry } from '../../../main/library/connectors/connectors.ts';
import { ConnectorLogo } from '../../kit/connectors/connector-logo.tsx';
import { t } from '../../kit/translator.ts';
import styles from './connectors.module.css';

interface TileProps {
  entry: ConnectorEntry;
  connecting: boolean;
  onOpen: () => void;
}

/**
 * The words are looked up once, when the module loads. A state that isn't a key here simply gets
 * no pill.
 */
const STATE_PILL: ReadonlyMap<string, string> = new Map([
  ['connected', t('connectors.states.connected')],
  ['reconnect_required', t('connectors.states.reconnect_required')],
  ['connecting', t('connectors.states.connecting')],
]);

/** An app of the catalog. One that needs no account has nothing to open. */
export function Tile({ entry, connecting, onOpen }: TileProps) {
  const { name, noAuth, connection } = entry;
  // An attempt under way outranks the stored state: an entry in reconnect_required shows the
  // connecting pill while it is being connected.
  const state = connecting ? 'connecting' : connection.state;
  const pill = STATE_PILL.get(state);
  return (
    <button
      type="button"
      className={styles.tile}
      title={noAuth ? t('connectors.ready', { app: name }) : name}
      disabled={noAuth}
      onClick={onOpen}
    >
      <ConnectorLogo connector={entry} size={30} />
      <span>
        <b>{name}</b>
        {pill && <small data-state={state}>{pill}</small>}
      </span>
    </button>
  );
}
