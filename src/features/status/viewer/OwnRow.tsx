import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { StatusItem } from '../service';

interface OwnRowProps {
  item: StatusItem;
  canKeep: boolean;
  onViewers: () => void;
  onKeep: () => void;
}

/** Row below the user's own status: the number of viewers, and a button to keep it as a moment. */
export function OwnRow({ item, canKeep, onViewers, onKeep }: OwnRowProps) {
  const { t } = useI18n();
  const { views = 0, pinned_until } = item;
  return (
    <View style={styles.row}>
      <Choice icon="eye" text={String(views)} label={t.viewedBy(views)} onPress={onViewers} />
      {canKeep && (
        <Choice
          icon="pushpin"
          text={pinned_until ? t.momentEdit : t.keepAsMoment}
          color={pinned_until ? colors.gold : colors.white}
          onPress={onKeep}
        />
      )}
    </View>
  );
}

interface ChoiceProps {
  icon: IconName;
  text: string;
  label?: string;
  color?: string;
  onPress: () => void;
}

const Choice = ({ icon, text, label, color = colors.white, onPress }: ChoiceProps) => (
  <Tap
    role="button"
    aria-label={label}
    onPress={onPress}
    style={({ pressed }) => [styles.choice, pressed && styles.pressed]}
  >
    <Icon name={icon} size={21} color={color} />
    <Text style={styles.text}>{text}</Text>
  </Tap>
);

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space(2),
    minHeight: 60,
    paddingHorizontal: space(3),
    paddingVertical: 8,
  },
  choice: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 44,
    paddingHorizontal: space(4),
    paddingVertical: 6,
    borderRadius: 22,
    backgroundColor: 'rgba(0,0,0,0.25)',
  },
  pressed: { opacity: 0.7 },
  text: { flexShrink: 1, fontFamily: fonts.bodySemi, fontSize: fs(14), lineHeight: fs(18), color: colors.white },
});
