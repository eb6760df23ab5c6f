import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Tap } from './kit';
import { colors, fonts, fs, space } from './theme';

interface AvatarRowProps {
  /** The picture of a person, a group or a channel. */
  avatar: ReactNode;
  name: string;
  detail?: string;
  /** The maximum number of lines of `detail`. */
  detailLines?: number;
  /** Shown at the end of the name's line. */
  time?: string;
  /** An icon at the end of the row. */
  end?: ReactNode;
  /** Buttons beside the row, outside its touch area. */
  action?: ReactNode;
  /** Without it, the row can't be pressed. */
  onPress?: () => void;
}

/** A row in a list of people, groups or channels: picture, name and details. */
export function AvatarRow({ avatar, name, detail, detailLines = 1, time, end, action, onPress }: AvatarRowProps) {
  const content = (
    <>
      {avatar}
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={avatarRowStyles.name}>
            {name}
          </Text>
          {!!time && <Text style={styles.time}>{time}</Text>}
        </View>
        {!!detail && (
          <Text numberOfLines={detailLines} style={[avatarRowStyles.detail, styles.detail]}>
            {detail}
          </Text>
        )}
      </View>
      {end}
    </>
  );
  return (
    <View style={styles.row}>
      {onPress ? (
        <Tap
          role="button"
          onPress={onPress}
          style={({ pressed }) => [avatarRowStyles.row, styles.main, pressed && avatarRowStyles.pressed]}
        >
          {content}
        </Tap>
      ) : (
        <View style={[avatarRowStyles.row, styles.main]}>{content}</View>
      )}
      {!!action && <View style={styles.action}>{action}</View>}
    </View>
  );
}

const NAME_LINE = fs(22);
const DETAIL_LINE = fs(19);
const GAP = 1;
const AIR = space(2);
/** Height of a row with details. */
export const AVATAR_ROW_HEIGHT = Math.max(64, NAME_LINE + GAP + DETAIL_LINE + 2 * AIR);

/** The styles of `AvatarRow`, for lists whose rows hold more. */
export const avatarRowStyles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 64,
    paddingHorizontal: space(4),
    paddingVertical: AIR,
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.lineSoft },
  name: { flexShrink: 1, fontFamily: fonts.bodySemi, fontSize: fs(16.5), lineHeight: NAME_LINE, color: colors.ink },
  detail: { maxWidth: '100%', fontFamily: fonts.body, fontSize: fs(14), lineHeight: DETAIL_LINE, color: colors.muted },
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  main: { flex: 1, minWidth: 0 },
  texts: { flex: 1, minWidth: 0, gap: GAP },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: space(2) },
  time: { flexShrink: 0, fontFamily: fonts.body, fontSize: fs(12.5), color: colors.muted },
  // Otherwise a text in another script would align with the far side.
  detail: { alignSelf: 'flex-start' },
  action: { flexDirection: 'row', alignItems: 'center', paddingEnd: space(3) },
});
