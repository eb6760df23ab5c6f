import { StyleSheet, View } from 'react-native';
import { space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { Line, Tag } from './parts';
import { STATUS_TONES, statusText } from './texts';
import type { TontineStatus } from './tontines';

/** Number of members and state of a tontine. */
export function Standing({ members, max, status }: { members: number; max: number; status: TontineStatus }) {
  const { t } = useI18n();
  return (
    <View style={styles.line}>
      <Line>{t.tnMembersOf(members, max)}</Line>
      <Tag label={statusText(status, t)} tone={STATUS_TONES[status] ?? 'mute'} />
    </View>
  );
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space(2),
  },
});
