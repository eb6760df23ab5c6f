import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import type { IconName } from '@/foundation/ui/icons/Icon';
import { Sheet } from '@/foundation/ui/sheets';
import { space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { CallRoomProps } from '../roomTypes';
import { Control } from './Control';
import { OVER } from './look';
import { media } from './media';
import type { SoundOutput } from './mediaTypes';
import type { CallRoomModel } from './useCallRoom';

const OUTPUT_ICONS: Record<SoundOutput, IconName> = {
  bluetooth: 'bluetooth',
  headset: 'headset',
  earpiece: 'earpiece',
  speaker: 'speaker',
};

interface CallButtonsProps {
  call: CallRoomModel;
  room: CallRoomProps;
  toggleCamera: () => void;
  /** Missing when the menu would be empty. */
  openMore?: () => void;
}

/** The row of round buttons at the bottom of a call. */
export function CallButtons({ call, room: { labels, onHangUp }, toggleCamera, openMore }: CallButtonsProps) {
  const { t } = useI18n();
  const { width } = useWindowDimensions();
  const size = Math.max(40, Math.min(54, Math.floor((width - 72) / 6)));
  const { isCameraOn, isHeld, state } = call;
  const { camera } = call.cameraControls;
  const { track } = camera.state.use();
  return (
    <View role="toolbar" style={styles.buttons}>
      {media.choosesOutput && <OutputButton call={call} labels={labels} size={size} />}
      {!isHeld && (
        <>
          <Control
            icon={isCameraOn ? 'video' : 'videoOff'}
            label={isCameraOn ? labels.cameraOff : labels.cameraOn}
            isActive={isCameraOn}
            size={size}
            onPress={toggleCamera}
          />
          {isCameraOn && track && media.canSwitchCamera(track) && (
            <Control icon="flip" label={labels.flip} size={size} onPress={camera.switchFacing} />
          )}
          <Control
            icon={call.microphone.isOn ? 'mic' : 'micOff'}
            label={call.microphone.isOn ? labels.mute : labels.unmute}
            isActive={!call.microphone.isOn}
            size={size}
            onPress={call.microphone.toggle}
          />
        </>
      )}
      {openMore && (
        <Control icon="more" label={t.callMore} badge={call.host.waiting.length} size={size} onPress={openMore} />
      )}
      <Control
        icon="phoneOff"
        label={labels.hangUp}
        color={OVER.red}
        size={size + 8}
        onPress={() => onHangUp?.(state.others.length)}
      />
    </View>
  );
}

/** Toggles between earpiece and speaker, or opens a menu when more outputs are available. */
function OutputButton({
  call: { sound },
  labels,
  size,
}: { call: CallRoomModel } & Pick<CallRoomProps, 'labels'> & { size: number }) {
  const [isOpen, setOpen] = useState(false);
  const { output, offered, choose } = sound;
  const outputs = [
    ...(['bluetooth', 'headset'] as const).filter((one) => offered.includes(one)),
    'earpiece' as const,
    'speaker' as const,
  ];
  const names = {
    bluetooth: labels.outBluetooth,
    headset: labels.outHeadset,
    earpiece: labels.outEarpiece,
    speaker: labels.outSpeaker,
  };
  return (
    <>
      <Control
        icon={OUTPUT_ICONS[output]}
        label={`${labels.audioOutput}: ${names[output]}`}
        isActive={output === 'speaker'}
        size={size}
        onPress={() => (outputs.length > 2 ? setOpen(true) : choose(output === 'speaker' ? 'earpiece' : 'speaker'))}
      />
      <Sheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        title={labels.audioOutput}
        options={outputs.map((one) => ({
          icon: OUTPUT_ICONS[one],
          label: names[one],
          checked: one === output,
          onPress: () => choose(one),
        }))}
      />
    </>
  );
}

const styles = StyleSheet.create({
  buttons: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space(2),
    paddingHorizontal: space(3),
  },
});
