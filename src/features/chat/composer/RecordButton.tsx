import { memo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Store } from '@/foundation/stores/store';
import { type Hold, heldStyle, holdHandlers } from '@/foundation/ui/holdHandlers';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Disc } from '@/foundation/ui/kit/Disc';
import { colors } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { layoutDirection } from '@/platform/layoutDirection';
import type { ComposerCore } from './composerCore';
import { type Held, useRecording } from './recording';

/** Records while a finger holds it. A tap switches between voice notes and round videos. */
export function RecordButton({ composer }: { composer: ComposerCore }) {
  const { t } = useI18n();
  const round = composer.round.use();
  const { held } = useRecording(composer);
  if (round) {
    return (
      <HeldButton
        key="video"
        icon="videoNote"
        label={t.recordVideoMessage}
        hint={t.holdToRecordVideo}
        switchLabel={t.switchToVoiceMessage}
        onSwitch={round.switchBack}
        hold={round.touch}
        held={held}
      />
    );
  }
  return (
    <HeldButton
      key="voice"
      icon="mic"
      label={t.record}
      hint={t.holdToRecordSwitch}
      switchLabel={t.switchToVideoMessage}
      onSwitch={composer.switchToVideo}
      hold={composer.voice}
      held={held}
    />
  );
}

interface HeldButtonProps {
  icon: IconName;
  label: string;
  hint: string;
  switchLabel: string;
  onSwitch: () => void;
  hold: Hold;
  held: Store<Held> | null;
}

const HeldButton = memo(function HeldButton(props: HeldButtonProps) {
  const { icon, label, hint, switchLabel, onSwitch, hold, held } = props;
  const [handlers] = useState(() => holdHandlers(hold));
  return (
    <View style={held && styles.above}>
      {held && <LockHint held={held} />}
      <View
        {...handlers}
        role="button"
        aria-label={label}
        accessibilityHint={hint}
        accessibilityActions={[
          { name: 'activate', label },
          { name: 'switchMode', label: switchLabel },
        ]}
        onAccessibilityAction={({ nativeEvent }) =>
          nativeEvent.actionName === 'switchMode' ? onSwitch() : hold.activate()
        }
        style={[heldStyle, held && styles.held]}
      >
        <Disc icon={icon} />
      </View>
    </View>
  );
});

function LockHint({ held }: { held: Store<Held> }) {
  const up = held.use(({ slid }) => slid.up);
  return (
    <View aria-hidden style={[styles.lock, { transform: [{ translateY: -Math.min(40, up / 2) }] }]}>
      <Icon name="lock" size={19} color={colors.primary} strokeWidth={2} />
      <Icon name="chevronUp" size={17} color={colors.muted} />
    </View>
  );
}

const styles = StyleSheet.create({
  above: { zIndex: 2 },
  // Grows away from the corner of the screen.
  held: { transform: [{ translateX: layoutDirection.isRightToLeft() ? 5 : -5 }, { translateY: -6 }, { scale: 1.35 }] },
  lock: {
    position: 'absolute',
    bottom: 66,
    alignSelf: 'center',
    width: 40,
    paddingTop: 11,
    paddingBottom: 7,
    gap: 2,
    borderRadius: 20,
    alignItems: 'center',
    backgroundColor: colors.surface,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
    elevation: 6,
    boxShadow: '0px 3px 14px rgba(0,0,0,0.16)',
  },
});
