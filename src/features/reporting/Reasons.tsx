import { useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { SwitchRow } from '@/foundation/ui/SwitchRow';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { ReportCategory } from '@/messaging/chatService';
import { REASONS, reasonLabel } from './report';

interface ReasonsProps {
  /** True while a report is being sent. */
  busy: boolean;
  onPick: (category: ReportCategory) => void;
  /** Whether the switch "also block" is on. Undefined hides the switch. */
  blocks?: boolean;
  onBlocks: (on: boolean) => void;
  error: string;
}

export function Reasons({ busy, onPick, blocks, onBlocks, error }: ReasonsProps) {
  const { t } = useI18n();
  const [picked, setPicked] = useState<ReportCategory | null>(null);
  return (
    <>
      <Text style={styles.hint}>{t.rpSubtitle}</Text>
      {blocks !== undefined && <SwitchRow label={t.rpBlockToo} on={blocks} onChange={onBlocks} />}
      <View style={styles.rows}>
        {REASONS.map(({ category, icon }) => (
          <Tap
            key={category}
            role="button"
            disabled={busy}
            aria-disabled={busy}
            onPress={() => {
              setPicked(category);
              onPick(category);
            }}
            style={({ pressed }) => [styles.row, pressed && styles.pressed, busy && styles.busy]}
          >
            <View style={styles.tile}>
              <Icon name={icon} size={21} color={colors.primary} strokeWidth={icon === 'more' ? 2.8 : undefined} />
            </View>
            <Text style={styles.label}>{reasonLabel(category, t)}</Text>
            {busy && picked === category && <ActivityIndicator color={colors.primary} />}
          </Tap>
        ))}
      </View>
      <View aria-live="polite">{!!error && <Text style={styles.error}>{error}</Text>}</View>
    </>
  );
}

const styles = StyleSheet.create({
  hint: { fontFamily: fonts.body, fontSize: fs(14.5), lineHeight: fs(20), color: colors.muted, marginBottom: space(1) },
  rows: { marginHorizontal: -space(3) },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3.5),
    minHeight: 56,
    paddingHorizontal: space(3),
    paddingVertical: space(2),
    borderRadius: radius.md,
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.lineSoft },
  busy: { opacity: 0.6 },
  tile: {
    width: 40,
    height: 40,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  label: { flex: 1, fontFamily: fonts.bodySemi, fontSize: fs(16.5), lineHeight: fs(22), color: colors.ink },
  error: {
    paddingVertical: space(2),
    fontFamily: fonts.bodyMedium,
    fontSize: fs(14.5),
    lineHeight: fs(20),
    color: colors.danger,
  },
});
