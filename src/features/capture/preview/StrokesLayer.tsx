import { memo } from 'react';
import { StyleSheet } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { pathOf, type Stroke } from './marks';

interface MarksLayerProps {
  strokes: readonly Stroke[];
  width: number;
  height: number;
}

export const lineLook = { fill: 'none', strokeLinecap: 'round', strokeLinejoin: 'round' } as const;

/** The strokes drawn on a picture, scaled to the box. */
export const StrokesLayer = memo(function StrokesLayer({ strokes, width, height }: MarksLayerProps) {
  return (
    <Svg width={width} height={height} style={styles.layer}>
      {strokes.map((stroke, place) => (
        <Path
          key={place}
          d={pathOf(stroke.points, width, height)}
          stroke={stroke.color}
          strokeWidth={stroke.width * width}
          {...lineLook}
        />
      ))}
    </Svg>
  );
});

const styles = StyleSheet.create({
  layer: { position: 'absolute', left: 0, top: 0, pointerEvents: 'none' },
});
