import { type ReactNode, useState } from 'react';
import { type GestureResponderEvent, StyleSheet, View, type ViewProps } from 'react-native';
import { colors, radius } from '@/foundation/ui/theme';
import { durationLabel } from '@/media/labels';
import { startAround, type TrimWindow } from './trimWindow';

interface TrimStripProps {
  window: TrimWindow;
  start: number;
  label: string;
  onMove: (start: number) => void;
  /** Still frames of the video, shown behind the selection. */
  children: ReactNode;
}

const NARROWEST = 28;
const STEP_MS = 1000;

/** The timeline of the video. A box marks the selected part and follows the finger. */
export function TrimStrip({ window, start, label, onMove, children }: TrimStripProps) {
  const [width, setWidth] = useState(0);
  const follow = ({ nativeEvent }: GestureResponderEvent) => {
    if (width) onMove(startAround(window, nativeEvent.locationX / width));
  };
  const left = (width * start) / window.total;
  const long = Math.max(NARROWEST, (width * window.length) / window.total);
  const step = (key: string) => {
    if (key === 'ArrowRight' || key === 'increment') onMove(start + STEP_MS);
    if (key === 'ArrowLeft' || key === 'decrement') onMove(start - STEP_MS);
  };
  const keys = { onKeyDown: ({ nativeEvent }: { nativeEvent: KeyboardEvent }) => step(nativeEvent.key) } as ViewProps;
  return (
    <View
      accessible
      role="slider"
      tabIndex={0}
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={Math.round((window.total - window.length) / 1000)}
      aria-valuenow={Math.round(start / 1000)}
      aria-valuetext={`${durationLabel(start)} – ${durationLabel(start + window.length)}`}
      accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
      onAccessibilityAction={({ nativeEvent }) => step(nativeEvent.actionName)}
      {...keys}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      onStartShouldSetResponder={() => true}
      onMoveShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={follow}
      onResponderMove={follow}
      style={styles.strip}
    >
      <View style={styles.stills}>{children}</View>
      {width > 0 && (
        <View style={styles.over}>
          <View style={[styles.shade, { left: 0, width: left }]} />
          <View style={[styles.shade, { left: left + long, right: 0 }]} />
          <View style={[styles.box, { left, width: long }]} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  // Time runs from left to right, even in right-to-left languages.
  strip: { height: 56, direction: 'ltr', cursor: 'pointer', touchAction: 'none', userSelect: 'none' } as object,
  stills: {
    flex: 1,
    flexDirection: 'row',
    borderRadius: radius.sm,
    overflow: 'hidden',
    pointerEvents: 'none',
  },
  over: { ...StyleSheet.absoluteFill, borderRadius: radius.sm, overflow: 'hidden', pointerEvents: 'none' },
  shade: { position: 'absolute', top: 0, bottom: 0, backgroundColor: 'rgba(0,0,0,0.6)' },
  box: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    borderWidth: 3,
    borderRadius: radius.sm,
    borderColor: colors.gold,
  },
});
