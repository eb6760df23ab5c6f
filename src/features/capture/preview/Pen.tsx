import { useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import Animated, { useAnimatedProps, useSharedValue } from 'react-native-reanimated';
import Svg, { Path } from 'react-native-svg';
import { type Point, pathOf, penWidth, type Stroke } from './marks';
import { lineLook } from './StrokesLayer';

const MovingPath = Animated.createAnimatedComponent(Path);

interface PenProps {
  color: string;
  width: number;
  height: number;
  onStroke: (stroke: Stroke) => void;
}

/** Draws a line under the finger without rerendering. Only the finished stroke is added to the picture's marks. */
export function Pen({ color, width, height, onStroke }: PenProps) {
  const points = useRef<Point[]>([]);
  const path = useSharedValue('');
  const animatedProps = useAnimatedProps(() => ({ d: path.value }), []);
  const thickness = penWidth(width);

  const placeOf = ({ nativeEvent }: GestureResponderEvent): Point => [
    nativeEvent.locationX / width,
    nativeEvent.locationY / height,
  ];
  const drop = () => {
    points.current = [];
    path.value = '';
  };
  return (
    <View
      onStartShouldSetResponder={() => true}
      onMoveShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={(event) => {
        points.current = [placeOf(event)];
        path.value = pathOf(points.current, width, height);
      }}
      onResponderMove={(event) => {
        const point = placeOf(event);
        points.current.push(point);
        path.value += `L${(point[0] * width).toFixed(1)} ${(point[1] * height).toFixed(1)}`;
      }}
      onResponderRelease={() => {
        const drawn = points.current;
        drop();
        if (drawn.length) onStroke({ color, width: thickness, points: drawn });
      }}
      onResponderTerminate={drop}
      style={styles.pad}
    >
      <Svg width={width} height={height} style={styles.line}>
        <MovingPath animatedProps={animatedProps} stroke={color} strokeWidth={thickness * width} {...lineLook} />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({
  pad: { ...StyleSheet.absoluteFill, cursor: 'crosshair', touchAction: 'none', userSelect: 'none' } as object,
  line: { pointerEvents: 'none' },
});
