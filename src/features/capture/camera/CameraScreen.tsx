/*
 * Draws the camera window: the live picture at the back, and over it the buttons, the clock and
 * the shutter. A camera object made once per window holds the state. The controls and the touch
 * handlers call its methods, the lens reports to it when it is ready or has failed, and the
 * components read its state again to draw themselves. The result leaves through `onAnswer`, as the
 * camera's items, as 'gallery' or as 'cancelled'. Unmounting calls the camera's `leave`, so a
 * running video isn't simply dropped with the window.
 */
import { StatusBar } from 'expo-status-bar';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, type GestureResponderEvent, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AppWindow } from '@/foundation/ui/AppWindow';
import { heldStyle, holdHandlers } from '@/foundation/ui/holdHandlers';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { motion } from '@/foundation/ui/motion';
import { colors, fonts, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { smallText } from '@/i18n/smallText';
import { durationLabel } from '@/media/labels';
import type { CameraAnswer, CameraRequest } from '@/media/ownCamera';
import { type Camera, createCamera } from './cameraState';
import { Lens } from './Lens';

interface CameraScreenProps extends CameraRequest {
  /**
   * Must stay valid while the window is open, because the camera object keeps the function from
   * the first render.
   */
  onAnswer: (answer: CameraAnswer) => void;
}

/** The app's own camera, in a window above everything else. */
export function CameraScreen(props: CameraScreenProps) {
  // The hook is called here for the window's label, and again in `Finder`, which hands the texts
  // on to the camera object.
  const { t } = useI18n();
  return (
    <AppWindow
      aria-label={t.camera}
      animationType={motion('slide')}
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={() => props.onAnswer('cancelled')}
    >
      <StatusBar style="light" />
      <Finder {...props} />
    </AppWindow>
  );
}

/**
 * These words are the same in all languages. The button's accessible name combines them with a
 * translated label.
 */
const FLASH_WORDS = { off: 'Off', auto: 'Auto', on: 'On' };
/**
 * The order here is the order of the buttons on the screen.
 */
const MODES = ['picture', 'video'] as const;

/** The timer shows full seconds, rounded down. */
const clockOf = (ms: number) => durationLabel(Math.floor(ms / 1000) * 1000);

/**
 * Connects the camera object with the lens and the controls. It holds no state of its own beyond
 * that object and the ref through which the object reaches the texts and callbacks.
 */
function Finder({ photoOnly, maxVideoMs, onAnswer }: CameraScreenProps) {
  const { t, lang } = useI18n();
  const insets = useSafeAreaInsets();
  // The camera object outlives single renders, so it reads its texts and callbacks through this
  // ref. Only `t` is renewed below, which lets a change of language reach the camera.
  const owner = useRef({ t, onDone: onAnswer, onClose: () => onAnswer('cancelled') });
  owner.current.t = t;
  // The initialiser keeps one camera object for the life of the window, since a second one would
  // start without the state of a running video. `photoOnly` and `maxVideoMs` therefore count as
  // they were on the first render.
  const [camera] = useState(() => createCamera({ photoOnly, maxVideoMs }, () => owner.current));
  // Returns `leave` as the cleanup instead of calling it, so it runs when the window goes away and
  // not when it opens.
  useEffect(() => camera.leave, [camera]);
  const { facing, flash, zoom, mode, isFilming, ms, can } = camera.state.use();
  // Videos can't use a flash that fires once, so the setting 'on' becomes the steady torch. In
  // video mode 'auto' gives neither flash nor torch.
  const isVideo = mode === 'video';
  const flashLabel = labelled(smallText(lang, 'camFlash'), FLASH_WORDS[flash], lang);
  const flashColor = flash === 'off' ? colors.white : GOLD;

  // `isNew` tells a finger that has just touched the screen from one that moves. The touches are
  // copied into a plain array and include all fingers on the screen, not just the one that caused
  // the event.
  const spread = ({ nativeEvent }: GestureResponderEvent, isNew: boolean) =>
    camera.spread([...nativeEvent.touches], isNew);
  // The touch handlers sit on the outer view, so they also get touches that begin on a button. In
  // the upper line the clock replaces the flash button while filming, and the empty round view
  // balances the close button to keep the middle centred.
  return (
    <View
      onTouchStart={(event) => spread(event, true)}
      onTouchMove={(event) => spread(event, false)}
      style={styles.window}
    >
      <Lens
        ref={camera.bind}
        facing={facing}
        mode={mode}
        flash={isVideo ? 'off' : flash}
        torch={isVideo && flash === 'on'}
        zoom={zoom}
        quality="720p"
        onReady={camera.onReady}
        onFail={camera.onFail}
      />
      <View style={[styles.controls, { paddingTop: insets.top + 8, paddingBottom: insets.bottom + 18 }]}>
        <View style={styles.line}>
          <Control icon="close" label={t.cancel} onPress={camera.close} />
          {isFilming ? (
            <View style={styles.pill}>
              <View style={styles.dot} />
              <Text style={styles.text}>{`${clockOf(ms)} / ${clockOf(maxVideoMs)}`}</Text>
            </View>
          ) : (
            can.light && (
              <Tap role="button" aria-label={flashLabel} onPress={camera.nextFlash} style={styles.pill}>
                <Icon name="sun" size={20} color={flashColor} />
                <Text style={[styles.text, { color: flashColor }]}>{FLASH_WORDS[flash]}</Text>
              </Tap>
            )
          )}
          <View style={styles.round} />
        </View>
        <View style={styles.foot}>
          {!photoOnly && !isFilming && (
            <View role="radiogroup" style={styles.modes}>
              {MODES.map((one) => (
                <Tap
                  key={one}
                  role="radio"
                  aria-checked={one === mode}
                  onPress={() => camera.choose(one)}
                  style={[styles.mode, one === mode && styles.chosen]}
                >
                  <Text style={[styles.text, one === mode && styles.chosenText]}>
                    {one === 'picture' ? t.photo : t.video}
                  </Text>
                </Tap>
              ))}
            </View>
          )}
          <View style={styles.line}>
            <Control
              icon="image"
              label={smallText(lang, 'camGallery')}
              onPress={() => onAnswer('gallery')}
              isHidden={isFilming}
            />
            <Shutter camera={camera} />
            <Control
              icon="flip"
              label={smallText(lang, 'camFlip')}
              onPress={camera.flip}
              isHidden={isFilming || !can.flip}
            />
          </View>
        </View>
      </View>
    </View>
  );
}

interface ControlProps {
  icon: IconName;
  label: string;
  onPress: () => void;
  /** Hidden buttons keep their space. */
  isHidden?: boolean;
}

function Control({ icon, label, onPress, isHidden }: ControlProps) {
  // The empty view has the same size of 48, so the shutter stays in the middle. It has no role and
  // no handler, so it can't be pressed or read out.
  if (isHidden) return <View style={styles.round} />;
  return (
    <Tap
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [styles.round, styles.shade, pressed && styles.pressed]}
    >
      <Icon name={icon} size={24} color={colors.white} strokeWidth={2} />
    </Tap>
  );
}

/** A tap takes a photo, or starts and stops a video. Holding the button records a video until the finger lifts. */
function Shutter({ camera }: { camera: Camera }) {
  const { t } = useI18n();
  // Made once, so that a render during a hold doesn't replace the handlers between press and
  // release.
  const [handlers] = useState(() => holdHandlers(camera.shutter));
  const { mode, isReady, isBusy, isFilming, isHeld } = camera.state.use();
  // A running hold keeps the button enabled even while the camera isn't ready, but `isBusy`
  // disables it in any case. This value only informs assistive technology: the handlers stay
  // attached, so the release of a hold still arrives.
  const isOff = (!isReady && !isHeld) || isBusy;
  const name = mode === 'picture' ? t.photo : t.video;
  // Screen readers trigger the action 'activate' instead of a press and a release, so it has its
  // own way into the camera.
  return (
    <View
      {...handlers}
      role="button"
      tabIndex={0}
      aria-label={name}
      aria-disabled={isOff}
      accessibilityActions={[{ name: 'activate', label: name }]}
      onAccessibilityAction={camera.shutter.activate}
      style={[styles.shutter, heldStyle, !isReady && styles.faded]}
    >
      {isBusy ? (
        <ActivityIndicator color={colors.white} size="large" />
      ) : (
        <View style={[styles.disc, mode === 'video' && styles.red, isFilming && styles.square]} />
      )}
    </View>
  );
}

/**
 * Both colours must stay above `styles`, which reads them while the module loads. The components
 * above read them only when they render.
 */
const GOLD = '#E9B44C';
const RED = '#E5484D';

/**
 * 'box-none' lets touches between the buttons through to the lens layer. The shutter's 78 less two
 * borders of 5 leaves 68, so the disc of 58 has a gap of 5 all round. While filming, `square`
 * comes last in the list and overrides the disc's size and radius.
 */
const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: '#000000' },
  controls: {
    ...StyleSheet.absoluteFill,
    justifyContent: 'space-between',
    paddingHorizontal: 16,
    pointerEvents: 'box-none',
  },
  line: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 440,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    pointerEvents: 'box-none',
  },
  foot: { gap: 18, pointerEvents: 'box-none' },
  round: { width: 48, height: 48, borderRadius: 24, alignItems: 'center', justifyContent: 'center' },
  shade: { backgroundColor: 'rgba(0,0,0,0.45)' },
  pressed: { backgroundColor: 'rgba(0,0,0,0.7)' },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 44,
    paddingHorizontal: 16,
    borderRadius: radius.pill,
    backgroundColor: 'rgba(0,0,0,0.45)',
  },
  text: { fontFamily: fonts.bodySemi, fontSize: 15, color: colors.white, fontVariant: ['tabular-nums'] },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: RED },
  modes: {
    alignSelf: 'center',
    flexDirection: 'row',
    padding: 3,
    borderRadius: radius.pill,
    backgroundColor: 'rgba(0,0,0,0.45)',
  },
  mode: { minHeight: 44, paddingHorizontal: 20, borderRadius: radius.pill, justifyContent: 'center' },
  chosen: { backgroundColor: GOLD },
  chosenText: { color: '#221812' },
  shutter: {
    width: 78,
    height: 78,
    borderRadius: 39,
    borderWidth: 5,
    borderColor: colors.white,
    alignItems: 'center',
    justifyContent: 'center',
  },
  faded: { opacity: 0.5 },
  disc: { width: 58, height: 58, borderRadius: 29, backgroundColor: colors.white },
  red: { backgroundColor: RED },
  square: { width: 30, height: 30, borderRadius: 8 },
});
