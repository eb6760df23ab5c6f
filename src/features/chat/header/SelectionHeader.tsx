import { StyleSheet, Text, View } from 'react-native';
import type { IconName } from '@/foundation/ui/icons/Icon';
import { IconButton } from '@/foundation/ui/kit';
import { Spoken } from '@/foundation/ui/Spoken';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { canForward } from '../forward/copies';
import { openForward } from '../forward/openForward';
import { confirmDelete } from '../menus/deleting';
import { copyMany, toggleStar } from '../menus/messageActions';
import type { OpenChat } from '../state/chatState';
import { Bar } from './Bar';

/** Replaces the header while messages are selected. */
export function SelectionHeader({ chat }: { chat: OpenChat }) {
  const { t, myId, messages, state, hold, room } = chat;
  const ids = state.use(({ selectedIds }) => selectedIds);
  const chosen = messages?.filter(({ id }) => ids.includes(id)) ?? [];
  const only = chosen.length === 1 ? chosen[0]! : null;
  const isMarket = room.details?.kind === 'business';
  const stop = () => hold({ selectedIds: [] });

  const forward = () => {
    stop();
    openForward(chosen);
  };
  const button = (icon: IconName, label: string, onPress: () => void, color?: string) => (
    <IconButton icon={icon} label={label} onPress={onPress} color={color} />
  );
  return (
    <Bar>
      {button('close', t.cancel, stop)}
      <Spoken text={t.selectedCount(ids.length)} />
      <Text style={styles.count}>{ids.length}</Text>
      <View style={styles.buttons}>
        {only &&
          only.kind !== 'deleted' &&
          room.details?.canSend &&
          button('reply', t.reply, () => hold({ selectedIds: [], replyTarget: only }))}
        {button('star', t.star, () => toggleStar(chat, chosen))}
        {only && only.sender_id === myId && !only.pending && button('info', t.messageInfo, () => chat.showInfo(only))}
        {chosen.some(({ kind }) => kind === 'text' || kind === 'location') &&
          button('copy', t.copy, () => copyMany(chat, chosen))}
        {!isMarket && chosen.length > 0 && chosen.every(canForward) && button('forward', t.forward, forward)}
        {!isMarket && button('trash', t.delete, () => confirmDelete(chat, chosen, Date.now()), colors.danger)}
      </View>
    </Bar>
  );
}

const styles = StyleSheet.create({
  count: { flex: 1, paddingHorizontal: 8, fontFamily: fonts.bodyBold, fontSize: fs(18), color: colors.ink },
  buttons: { flexDirection: 'row' },
});
