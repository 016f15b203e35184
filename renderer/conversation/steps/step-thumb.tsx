/*
 * Asks for a step's thumbnail by session and shared path, and draws it as a button that hands the
 * file to `thumbs.onOpen`. A failed request counts as no picture.
 */
import { useEffect, useState } from 'react';
import type { StepFile } from '../../../main/conversation/steps/reply-step.ts';
import { useApi } from '../../kit/api.tsx';
import type { ThumbsLink } from './step-links.ts';
import styles from './step-row.module.css';

/** The picture that a step read or wrote. One that can't be made is not shown. */
export function StepThumb({ file, thumbs }: { file: StepFile; thumbs: ThumbsLink }) {
  const { agents } = useApi();
  const [picture, setPicture] = useState<string | null>(null);
  useEffect(() => {
    // Each run of the effect has its own flag, so an answer that comes after the file or session
    // changed can't replace the newer picture.
    let isWanted = true;
    agents.outputs
      .stepThumbnail(thumbs.sessionId, file.inShared)
      .catch(() => null)
      .then((answer) => isWanted && setPicture(answer));
    return () => {
      isWanted = false;
    };
  }, [agents, thumbs.sessionId, file.inShared]);

  // Covers the wait for an answer too, so no empty button is drawn.
  if (!picture) return null;
  return (
    <button type="button" className={styles.thumb} title={file.shown} onClick={() => thumbs.onOpen(file)}>
      <img src={picture} alt={file.shown} draggable={false} />
    </button>
  );
}
