import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { reduceMotion } from '@/foundation/ui/motion';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { useI18n } from '@/i18n/engine';
import { ProductPhoto } from '../ProductPhoto';

const HIGHEST = 460;

/** Swipeable photos of a product. */
export function Gallery({ paths }: { paths: readonly string[] }) {
  const [{ width, height }, setSize] = useState({ width: 0, height: 0 });
  const [at, setAt] = useState(0);
  const pager = useRef<ScrollView>(null);
  const isWide = useDesktop();
  const { t } = useI18n();
  const turn = (by: number) => pager.current?.scrollTo({ x: (at + by) * width, animated: !reduceMotion() });
  const size = { width: width || '100%', height: isWide ? height : Math.min(width, HIGHEST) || 240 } as const;
  return (
    <View
      {...leftToRight}
      onLayout={({ nativeEvent: { layout } }) =>
        setSize({ width: Math.round(layout.width), height: Math.round(layout.height) })
      }
      style={[styles.gallery, isWide && styles.whole]}
    >
      {paths.length < 2 ? (
        <ProductPhoto path={paths[0]} style={size} label={paths[0] && t.photo} />
      ) : (
        <>
          {/* Each page is as wide as the gallery, so the pages wait until that width has been measured. */}
          {width ? (
            <ScrollView
              ref={pager}
              horizontal
              pagingEnabled
              showsHorizontalScrollIndicator={false}
              scrollEventThrottle={32}
              onScroll={({ nativeEvent }) => setAt(Math.round(nativeEvent.contentOffset.x / width))}
              style={styles.pager}
            >
              {paths.map((path, place) => (
                <ProductPhoto key={path} path={path} style={size} label={`${t.photo} ${place + 1}`} />
              ))}
            </ScrollView>
          ) : (
            <View style={size} />
          )}
          {/* A mouse can't swipe. */}
          {isWide && at > 0 && <Turn isBack onPress={() => turn(-1)} />}
          {isWide && at < paths.length - 1 && <Turn onPress={() => turn(1)} />}
          <View style={styles.counter}>
            <Text style={styles.count}>{`${at + 1}/${paths.length}`}</Text>
          </View>
          <View aria-hidden style={styles.dots}>
            {paths.map((path, place) => (
              <View key={path} style={[styles.dot, place === at && styles.current]} />
            ))}
          </View>
        </>
      )}
    </View>
  );
}

/** Platforms report scroll offsets differently in right-to-left layouts, so the gallery always runs left to right. */
const leftToRight = { dir: 'ltr' };

const Turn = ({ isBack = false, onPress }: { isBack?: boolean; onPress: () => void }) => (
  <Tap
    role="button"
    aria-label={isBack ? '←' : '→'}
    onPress={onPress}
    style={({ pressed }) => [styles.turn, isBack ? styles.start : styles.end, pressed && styles.pressed]}
  >
    <Icon name={isBack ? 'back' : 'chevron'} size={22} color={colors.white} strokeWidth={2.4} />
  </Tap>
);

const SHADE = 'rgba(0,0,0,0.5)';

const styles = StyleSheet.create({
  gallery: { direction: 'ltr' },
  // In a wide window the gallery is next to the texts and has their height.
  whole: { flex: 1 },
  // Without this, browsers stretch the pager.
  pager: { flexGrow: 0 },
  turn: {
    position: 'absolute',
    top: '50%',
    width: 44,
    height: 44,
    marginTop: -22,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: SHADE,
  },
  start: { start: 12 },
  end: { end: 12 },
  pressed: { opacity: 0.7 },
  counter: {
    position: 'absolute',
    top: 12,
    end: 12,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 12,
    backgroundColor: SHADE,
    pointerEvents: 'none',
  },
  count: { fontFamily: fonts.bodySemi, fontSize: fs(13), color: colors.white },
  dots: {
    position: 'absolute',
    bottom: 12,
    start: 0,
    end: 0,
    flexDirection: 'row',
    justifyContent: 'center',
    gap: 6,
    pointerEvents: 'none',
  },
  dot: {
    width: 6,
    height: 6,
    borderRadius: 3,
    backgroundColor: 'rgba(255,255,255,0.55)',
    boxShadow: '0px 0px 3px rgba(0,0,0,0.4)',
  },
  current: { width: 16, backgroundColor: colors.white },
});
