interface PieProps {
  done: number;
  total: number;
}

const CENTRE = 7;
const RADIUS = 5;

/** How much of something is done, in the room of a letter. */
export function Pie({ done, total }: PieProps) {
  const share = total > 0 ? done / total : 0;
  return (
    <svg width="14" height="14" viewBox="0 0 14 14" fill="currentColor" aria-hidden="true">
      {share >= 1 ? (
        <circle cx={CENTRE} cy={CENTRE} r={RADIUS} />
      ) : (
        <>
          <circle
            cx={CENTRE}
            cy={CENTRE}
            r={RADIUS}
            fill="none"
            stroke="currentColor"
            strokeWidth="1.4"
            opacity="0.35"
          />
          {share > 0 && <path d={wedge(share)} />}
        </>
      )}
    </svg>
  );
}

/** A part of a circle, from the top, clockwise. */
function wedge(share: number): string {
  const angle = 2 * Math.PI * share - Math.PI / 2;
  const x = (CENTRE + RADIUS * Math.cos(angle)).toFixed(2);
  const y = (CENTRE + RADIUS * Math.sin(angle)).toFixed(2);
  return `M${CENTRE} ${CENTRE}V${CENTRE - RADIUS}A${RADIUS} ${RADIUS} 0 ${share > 0.5 ? 1 : 0} 1 ${x} ${y}Z`;
}
