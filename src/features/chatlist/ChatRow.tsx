/** One chat of the list. There may be a thousand, so a row rerenders only when what it shows has changed. */
import { memo } from 'react';
import { type ColorValue, type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { UserBadge } from '@/features/people';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Box, RowTap, Run, Words } from '@/foundation/ui/kit';
import { menuHandlers } from '@/foundation/ui/menuHandlers';
import { colors, fonts, fs, isDark } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { labelled } from '@/i18n/labelled';
import { isMuted, shortWhen } from '@/i18n/times';
import { useDraft } from '@/messaging/drafts';
import { chatName } from '@/messaging/list/chatNames';
import { besideList, openChat } from '@/messaging/list/openChat';
import type { ChatListRow } from '@/messaging/types';
import { AVATAR_SIZE, ChatAvatar, TEXT_START } from './ChatAvatar';
import type { OpenSheet } from './ChatSheets';
import { countText, hasUnread, type Mark, markOf, oneLine, previewLine, unreadOf } from './rowTexts';

const LINE = fs(22);
const GAP = 3;
const AIR = 10;
export const ROW_HEIGHT = Math.max(AVATAR_SIZE, 2 * LINE + GAP) + 2 * AIR;

const MARKS: Record<Mark, [icon: IconName, color: string, label: keyof Dictionary & `status${string}`]> = {
  failed: ['alert', colors.danger, 'statusNotSent'],
  sending: ['clock', colors.muted, 'statusSending'],
  sent: ['check', colors.muted, 'statusSent'],
  delivered: ['checks', colors.muted, 'statusDelivered'],
  read: ['checks', isDark ? '#5FD0A0' : '#1E8A5C', 'statusRead'],
};

interface ChatRowProps {
  row: ChatListRow;
  myId: string;
  /** Today's date. Rerenders the row at midnight, when "today" becomes "yesterday". */
  day: string;
  show: (sheet: OpenSheet) => void;
}

export const ChatRow = memo(function ChatRow({ row, myId, show }: ChatRowProps) {
  const { t, lang } = useI18n();
  const name = chatName(row);
  const count = unreadOf(row);
  const isNew = hasUnread(row);
  const muted = isMuted(row.muted_until);
  const stands = isNew && !muted;
  const isOpen = besideList.use((chat) => chat?.id === row.conversation_id);

  const menu = menuHandlers(() => show({ kind: 'menu', row }));
  const hint = [count > 0 && t.unreadCount(count), muted && t.muted, !!row.pinned_at && t.pinned].filter(Boolean);

  return (
    <Box>
      <RowTap
        role="button"
        accessibilityHint={hint.join(', ') || undefined}
        onPress={() => openChat(row.conversation_id)}
        {...menu}
        style={isOpen ? openRow : styles.row}
        pressedStyle={styles.pressed}
      >
        <Box style={styles.line}>
          {row.kind === 'business' && <Sign name="store" color={colors.forest} />}
          {row.kind === 'official' && <Sign name="checkCircle" color={colors.forest} />}
          <Words numberOfLines={1} style={styles.name}>
            {isolateNumber(name)}
          </Words>
          {row.kind === 'business' && !row.is_group && <UserBadge id={row.other_id} size={15} />}
          {!!row.last_at && (
            <Words numberOfLines={1} style={stands ? styles.newTime : styles.time}>
              {shortWhen(row.last_at, lang, t.yesterday)}
            </Words>
          )}
        </Box>
        <Box style={styles.line}>
          <LastLine row={row} myId={myId} isNew={isNew} isOpen={isOpen} />
          {(muted || isNew || !!row.pinned_at) && (
            <Box style={styles.signs}>
              {muted && <Sign name="bellOff" />}
              {!!row.pinned_at && <Sign name="pushpin" />}
              {row.mentioned && count > 0 && <Badge text="@" quiet={muted} />}
              {isNew && <Badge text={count > 0 ? countText(count) : ''} quiet={muted} />}
            </Box>
          )}
        </Box>
      </RowTap>
      <RowTap
        role="button"
        aria-label={name}
        accessibilityHint={t.moreOptions}
        onPress={() => show({ kind: 'face', row })}
        {...menu}
        style={styles.face}
      >
        <ChatAvatar row={row} />
      </RowTap>
    </Box>
  );
});

interface LastLineProps {
  row: ChatListRow;
  myId: string;
  isNew: boolean;
  isOpen: boolean;
}

function LastLine({ row, myId, isNew, isOpen }: LastLineProps) {
  const { t, lang } = useI18n();
  const typed = useDraft(row.conversation_id);
  // The text is in plain sight while its chat is open beside the list.
  const draft = isOpen ? '' : oneLine(typed);
  const text = (words: string, style: StyleProp<TextStyle> = isNew ? styles.newPreview : styles.preview) => (
    <Words numberOfLines={1} style={style}>
      {words}
    </Words>
  );
  if (draft) {
    return (
      <Words numberOfLines={1} style={styles.preview}>
        <Run style={styles.draft}>{labelled(t.draftLabel, '', lang)}</Run>
        {draft}
      </Words>
    );
  }
  const mark = markOf(row, myId);
  return (
    <>
      {mark && <Sign name={MARKS[mark][0]} color={MARKS[mark][1]} label={t[MARKS[mark][2]]} />}
      {text(previewLine(row, myId, t, lang))}
    </>
  );
}

/** Wrapped in a box, because an icon alone would shrink beside a long text. */
const Sign = ({ name, color = colors.muted, label }: { name: IconName; color?: string; label?: string }) => (
  <Box role={label ? 'img' : undefined} aria-label={label}>
    <Icon name={name} size={fs(16.5)} color={color} />
  </Box>
);

const Badge = ({ text, quiet }: { text: string; quiet: boolean }) => (
  <Box style={[styles.badge, quiet && styles.quiet, !text && styles.dot]}>
    {!!text && <Words style={[styles.count, quiet && styles.quietCount]}>{text}</Words>}
  </Box>
);

const QUIET: ColorValue = isDark ? '#4A3C33' : '#E4D3C4';

// Uses a margin instead of letting the text grow: a name in a right-to-left script would start at the far side.
const end = { marginStart: 'auto' } as const;
const time = { ...end, flexShrink: 0, fontFamily: fonts.body, fontSize: fs(12.5), lineHeight: fs(18) } as const;
const preview = { flexShrink: 1, fontSize: fs(15), lineHeight: LINE } as const;
const badge = {
  minWidth: LINE,
  height: LINE,
  paddingHorizontal: 6,
  borderRadius: LINE / 2,
  alignItems: 'center',
  justifyContent: 'center',
  backgroundColor: colors.primary,
} as const;

const styles = StyleSheet.create({
  row: {
    minHeight: ROW_HEIGHT,
    justifyContent: 'center',
    gap: GAP,
    paddingStart: TEXT_START,
    paddingEnd: 16,
    paddingVertical: AIR,
    outlineOffset: -2,
    // Selecting text with a mouse would interfere with the long press.
    userSelect: 'none',
  },
  // Not the tint colour, because some avatars have it as their background.
  open: { backgroundColor: colors.surface },
  pressed: { backgroundColor: colors.lineSoft },
  face: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    start: 16,
    justifyContent: 'center',
    outlineOffset: -2,
    userSelect: 'none',
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  signs: { ...end, flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, fontFamily: fonts.bodyBold, fontSize: fs(16.5), lineHeight: LINE, color: colors.ink },
  time: { ...time, color: colors.muted },
  newTime: { ...time, fontFamily: fonts.bodyBold, color: colors.primary },
  preview: { ...preview, fontFamily: fonts.body, color: colors.muted },
  newPreview: { ...preview, fontFamily: fonts.bodyMedium, color: colors.inkSoft },
  draft: { fontFamily: fonts.bodySemi, color: colors.forest },
  badge,
  dot: { minWidth: fs(12), height: fs(12), paddingHorizontal: 0 },
  quiet: { backgroundColor: QUIET },
  count: { fontFamily: fonts.bodyBold, fontSize: fs(12.5), lineHeight: fs(16), color: colors.white },
  quietCount: { color: colors.inkSoft },
});

const openRow = [styles.row, styles.open];
