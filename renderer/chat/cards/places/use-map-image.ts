import { useEffect, useState } from 'react';
import type { PlaceMapImage } from '../../../../main/chat/places.ts';
import type { PlaceSearch } from '../../../../main/library/transcript/place-search.ts';
import { useApi } from '../../../kit/api.tsx';
import { usePrefersDark } from '../../../kit/page/use-prefers-dark.ts';
import { type MapLook, mapToAsk } from './map-rules.ts';

/** The map's picture: nothing while it loads, `null` when there is none. One stays until a better one has come. */
export function useMapImage(
  sessionId: string,
  { eventId, index }: PlaceSearch,
  width: number,
): PlaceMapImage | null | undefined {
  const { places } = useApi();
  const theme = usePrefersDark() ? 'dark' : 'light';
  const [image, setImage] = useState<PlaceMapImage | null>();
  const [asked, setAsked] = useState<MapLook>();
  const wanted = mapToAsk(asked, { width, theme });
  if (wanted !== asked) setAsked(wanted);

  // Only a newer request drops an answer: a block that narrows meanwhile asks no more, and would wait for ever.
  useEffect(() => {
    if (!asked) return;
    let isWanted = true;
    places
      .map({ sessionId, eventId, index, ...asked })
      .catch(() => null)
      .then((answer) => isWanted && setImage((shown) => answer ?? shown ?? null));
    return () => {
      isWanted = false;
    };
  }, [places, sessionId, eventId, index, asked]);
  return image;
}
