import type { media as English } from '../en/media';

export const media: typeof English = {
  mediaVideoTooBig: (mb) =>
    `Este vídeo é grande demais para enviar, mesmo reduzido. O limite é ${mb} MB: tente um vídeo mais curto.`,
  mediaVideoTooLong: (seconds) =>
    `Os vídeos podem ter até ${seconds} segundos. Corte este no seu app de galeria e envie de novo.`,
  mediaStatusVideoTooLong: (seconds) =>
    `Os vídeos de status podem ter até ${seconds} segundos. Corte este no seu app de galeria e publique de novo.`,
  mediaFileTooBig: (mb) => `Este arquivo é grande demais para enviar. O limite é ${mb} MB.`,
  mediaSkipped: (count) =>
    count === 1
      ? '1 item ficou de fora; os outros estão prontos para enviar.'
      : `${count} itens ficaram de fora; os outros estão prontos para enviar.`,
  mediaTab: 'Mídia',
  docsTab: 'Documentos',
  linksTab: 'Links',
  nothingShared: 'Nada compartilhado aqui ainda.',
  hdQuality: 'Qualidade HD',
  crop: 'Cortar',
  rotate: 'Girar',
  draw: 'Desenhar',
  addText: 'Adicionar texto',
  undo: 'Desfazer',
  addCaption: 'Adicione uma legenda…',
  recordVideoMessage: 'Gravar uma mensagem de vídeo',
  holdToRecordVideo:
    'Mantenha premido para gravar um vídeo redondo e solte para enviar. Deslize para cima para fixar a gravação, para a esquerda para cancelar. Um toque volta às mensagens de voz.',
  switchToVoiceMessage: 'Mudar para mensagens de voz',
  sendVideoMessage: 'Enviar mensagem de vídeo',
  stopAndReview: 'Parar e ver antes de enviar',
  discardVideoMessage: 'Apagar mensagem de vídeo',
  lowStorage: 'Não há espaço livre suficiente neste telemóvel. Liberte espaço e tente de novo.',
  recordingInterrupted: 'A gravação parou. Ainda a pode enviar ou apagar.',
  cameraUnavailable: 'Não foi possível iniciar a câmara. Feche outras apps que a usem e tente de novo.',
};
