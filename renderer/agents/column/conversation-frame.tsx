import type { ComponentProps, ReactNode } from 'react';
import { ChangesPaneContext } from '../../conversation/changes/changes-pane-context.ts';
import {
  ConversationPage,
  ConversationPane,
  RightColumnToggle,
} from '../../conversation/page/conversation-page.tsx';
import { SegmentedControl } from '../../kit/controls/segmented-control.tsx';
import { ColumnToggle } from '../../kit/right-column/column-toggle.tsx';
import { ViewTabs } from '../../kit/right-column/view-tabs.tsx';
import { t } from '../../kit/translator.ts';
import { ConversationTop } from '../top-bar/conversation-top.tsx';
import type { ConversationTopProps, TopValues } from '../top-bar/top-inputs.ts';
import styles from './column.module.css';
import { OwnView } from './own-view.tsx';
import type { PaneViews } from './use-pane-views.ts';

interface ConversationFrameProps extends ConversationTopProps {
  label: string;
  views: PaneViews;
  /** For the element around the conversation: its `ref`, and what takes dropped files. */
  root?: ComponentProps<typeof ConversationPane>['root'];
  /** Lies over the head and the conversation. */
  overlay?: ReactNode;
  /** The conversation, or what says why there is none. */
  children: ReactNode;
}

/** An agent's conversation under its head, with the views beside it. It adds the head's column toggle and tabs. */
export function ConversationFrame(props: ConversationFrameProps) {
  return props.companion ? <PaneFrame {...props} /> : <PageFrame {...props} />;
}

function PageFrame({ label, views, root, overlay, children, top, ...head }: ConversationFrameProps) {
  const { column, target, files } = views;
  const columnToggle = <RightColumnToggle column={column} />;
  return (
    <ChangesPaneContext value={views.changesPane}>
      <ConversationPage
        {...{ label, root, column }}
        ownView={column.view && <OwnView view={column.view} target={target} files={files} />}
      >
        <ConversationTop {...head} top={{ ...(top ?? { stoppable: false }), columnToggle }} />
        {children}
        {overlay}
      </ConversationPage>
    </ChangesPaneContext>
  );
}

function PaneFrame({ label, views, root, overlay, children, top, ...head }: ConversationFrameProps) {
  const { shown, own, target, files, show } = views;
  const inTab = head.companion?.inTab;
  return (
    <ConversationPane label={t('agent.views.from-noriva', { name: label })} root={root}>
      <ConversationTop {...head} top={top && { ...top, ...(inTab ? toggleOf(views) : tabsOf(views)) }} />
      {shown === 'conversation' ? (
        children
      ) : (
        <div className={styles.view}>
          {inTab && own.length > 1 && (
            <div className={styles.switch}>
              <SegmentedControl
                label={t('agent.views.changes-or-files')}
                options={own}
                value={shown}
                onChange={show}
              />
            </div>
          )}
          <OwnView view={shown} target={target} files={files} onUsed={() => show('conversation')} />
        </div>
      )}
      {overlay}
    </ConversationPane>
  );
}

function tabsOf({ own, shown, show }: PaneViews): TopValues {
  if (own.length === 0) return {};
  return {
    tabs: (
      <ViewTabs
        label={t('agent.views.all')}
        options={[{ value: 'conversation', label: t('agent.conversation') }, ...own]}
        value={shown}
        onChange={(picked) => show(own.find(({ value }) => value === picked)?.value ?? 'conversation')}
      />
    ),
  };
}

/** A tab of a chat's panel has a row of tabs above it already. */
function toggleOf({ own: [first], shown, show }: PaneViews): TopValues {
  if (!first) return {};
  const open = shown !== 'conversation';
  return {
    columnToggle: <ColumnToggle open={open} onToggle={() => show(open ? 'conversation' : first.value)} />,
  };
}
