import type { ReactNode } from 'react';
import type { ShownMessage } from '../../composer/replies/reply-target.ts';
import { useReply } from './reply-context.ts';
import styles from './reply-frame.module.css';

interface ReplyFrameProps {
  message?: Pick<ShownMessage, 'messageId'>;
  children: ReactNode;
}

/** Makes a message one that can be jumped to and kept in view. */
export function ReplyFrame({ message, children }: ReplyFrameProps) {
  if (!useReply() || !message) return children;
  return (
    <div className={styles.frame} data-message-id={message.messageId}>
      {children}
    </div>
  );
}
