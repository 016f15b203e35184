/*
 * Draws a block for each search: the map above the rows of its places, or the card about location
 * when the search had to do without it. The block's measured width decides which picture
 * useMapImage asks for, and that picture goes on to PlaceMap. A row reports its index on hover,
 * which is kept in the block and handed to the map, so that row and marker light up together.
 */
import { useState } from 'react';
import type { PlaceSearch } from '../../../../main/library/transcript/place-search.ts';
import { useApi } from '../../../kit/api.tsx';
import { Card } from '../../../kit/cards/card.tsx';
import { CardBoundary } from '../../../kit/cards/card-boundary.tsx';
import { useElementWidth } from '../../../kit/right-column/use-element-width.ts';
import { LocationOff } from './location-off.tsx';
import { directionsUrl, searchUrl } from './place-links.ts';
import { PlaceMap } from './place-map.tsx';
import { PlaceRow } from './place-row.tsx';
import styles from './places.module.css';
import { useMapImage } from './use-map-image.ts';

const ATTRIBUTION = 'Google Maps';

/** The places that the product AI found during a reply, each search on its map. */
export function PlaceMaps({ sessionId, searches }: { sessionId: string; searches: readonly PlaceSearch[] }) {
  // The index is part of the key so that two searches of one event stay apart.
  return searches.map((search) => (
    <CardBoundary key={`${search.eventId}:${search.index}`} of={search}>
      {search.locationUnavailable ? <LocationOff /> : <PlaceMapBlock sessionId={sessionId} search={search} />}
    </CardBoundary>
  ));
}

export function PlaceMapBlock({ sessionId, search }: { sessionId: string; search: PlaceSearch }) {
  const { app } = useApi();
  // State and not a ref: setting it draws the block again once the element exists, and only then
  // is there something to measure.
  const [block, setBlock] = useState<HTMLElement | null>(null);
  const [hovered, setHovered] = useState<number>();
  // Undefined keeps the map's placeholder on screen while the picture loads; null takes the map
  // away and leaves the rows alone.
  const image = useMapImage(sessionId, search, useElementWidth(block));
  const open = (url: string) => app.openExternal(url).catch(() => {});
  return (
    <Card ref={setBlock} role="group" aria-label={search.query}>
      <div className={styles.block}>
        {image !== null && (
          <PlaceMap search={search} image={image} hovered={hovered} onOpen={() => open(searchUrl(search))} />
        )}
        <div className={styles.rows}>
          {search.places.map((place, index) => (
            <PlaceRow
              key={place.id}
              place={place}
              index={index}
              search={search}
              onOpen={() => open(directionsUrl(place, search.travelMode))}
              onHover={setHovered}
            />
          ))}
        </div>
        <p className={styles.attribution}>{ATTRIBUTION}</p>
      </div>
    </Card>
  );
}
