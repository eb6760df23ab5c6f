import Svg, { Circle } from 'react-native-svg';

interface RingProps {
  /** Side length of the square around the ring. */
  side: number;
  radius: number;
  /** Progress from 0 to 1. */
  done: number;
  color: string;
  track: string;
}

export const RING = 4;

/** The progress ring of a round video. It fills clockwise from the top. */
export function Ring({ side, radius, done, color, track }: RingProps) {
  const round = 2 * Math.PI * radius;
  const circle = { cx: side / 2, cy: side / 2, r: radius, fill: 'none', strokeWidth: RING };
  return (
    <Svg
      width={side}
      height={side}
      style={{ position: 'absolute', top: 0, start: 0, transform: [{ rotate: '-90deg' }] }}
      aria-hidden
    >
      <Circle {...circle} stroke={track} />
      {done > 0 && (
        <Circle
          {...circle}
          stroke={color}
          strokeLinecap="round"
          strokeDasharray={[round, round]}
          strokeDashoffset={round * (1 - Math.min(1, done))}
        />
      )}
    </Svg>
  );
}
