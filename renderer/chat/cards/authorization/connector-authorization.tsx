import { useEffect } from 'react';
import type { HeldAuthorization } from '../../../../main/chat/chat-send.ts';
import { QuestionCard } from '../../../conversation/cards/question-card.tsx';
import { useApi } from '../../../kit/api.tsx';
import { Card } from '../../../kit/cards/card.tsx';
import { ConnectorLogo } from '../../../kit/connectors/connector-logo.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { useStore } from '../../../kit/data/store.ts';
import { useSame } from '../../../kit/data/use-same.ts';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { useProposalsOn } from '../../../kit/status/proposals.ts';
import { t } from '../../../kit/translator.ts';
import { createCardKeeper, useKept } from '../card-keeper.ts';
import styles from './authorization.module.css';
import { type ConnectStanding, createConnecting, standingOf } from './connecting.ts';

interface ConnectorAuthorizationProps {
  sessionId: string;
  /** Key the component by its event and its app. */
  auth: HeldAuthorization;
}

interface LayoutProps {
  connector: { name: string; logoUrl: string };
  standing: ConnectStanding;
  failure?: string;
  later?: boolean;
  onLater: (later: boolean) => void;
  onConnect: () => void;
}

const BUTTON_LABEL = {
  connected: 'connectors.states.connected',
  waiting: 'proposals.ask.sending',
  connecting: 'connectors.states.connecting',
  failed: 'common.try-again',
  idle: 'proposals.draft.connect',
} as const;

const keeper = createCardKeeper<ReturnType<typeof createConnecting>>();

/** The product AI needs an app that isn't connected, or no longer is. */
export function ConnectorAuthorization({ sessionId, auth }: ConnectorAuthorizationProps) {
  const api = useApi();
  const connecting = useKept(keeper, `${sessionId} ${auth.eventId} ${auth.app}`, () =>
    createConnecting(api, sessionId, auth),
  );
  const state = useStore(connecting.state);
  const resume = useSame(auth.resume);
  useEffect(() => connecting.hold(resume), [connecting, resume]);

  const Layout = useProposalsOn() ? QuestionLayout : PlainLayout;
  const standing = standingOf(state, auth);
  const failure = t(state.problem === 'connect' ? 'connectors.auth-incomplete-description' : 'chat.not-sent');
  return (
    <Layout
      connector={{ name: auth.displayName, logoUrl: auth.logo ?? '' }}
      standing={standing}
      failure={standing === 'failed' ? failure : undefined}
      later={state.later}
      onLater={connecting.putOff}
      onConnect={() => connecting.connect(auth)}
    />
  );
}

function QuestionLayout(props: LayoutProps) {
  const { connector, standing, failure, later, onLater } = props;
  const head = t('proposals.draft.connect-head', { app: connector.name });
  if (later)
    return (
      <p className={styles.folded}>
        {head}
        <Button kind="link" size="small" onClick={() => onLater(false)}>
          {t('proposals.show')}
        </Button>
      </p>
    );
  const isAnswered = standing === 'connected' || standing === 'waiting';
  const actions = (
    <>
      {!isAnswered && (
        <Button kind="quiet" size="small" disabled={standing === 'connecting'} onClick={() => onLater(true)}>
          {t('proposals.not-now')}
        </Button>
      )}
      <ConnectButton {...props} />
    </>
  );
  return (
    <QuestionCard
      mark={<ConnectorLogo connector={connector} size={20} />}
      head={head}
      body={failure && <InlineError>{failure}</InlineError>}
      actions={actions}
      settled={standing === 'connected'}
    />
  );
}

function PlainLayout(props: LayoutProps) {
  const { connector, standing, failure } = props;
  return (
    <Card role="group" aria-label={connector.name} tone={standing === 'connected' ? 'settled' : 'asking'}>
      <div className={styles.app}>
        <ConnectorLogo connector={connector} size={30} />
        <strong>{connector.name}</strong>
        <ConnectButton {...props} />
      </div>
      {failure && <InlineError>{failure}</InlineError>}
    </Card>
  );
}

function ConnectButton({ standing, onConnect }: LayoutProps) {
  const isOffered = standing === 'idle' || standing === 'failed';
  return (
    <Button kind={isOffered ? 'primary' : 'secondary'} size="small" disabled={!isOffered} onClick={onConnect}>
      {t(BUTTON_LABEL[standing])}
    </Button>
  );
}
