/*
 * Gives the Spanish wording for sending, editing and recording media. Keys and formatter arguments
 * are checked against the English object, whose import is a type and vanishes at run time.
 */
import type { media as English } from '../en/media';

/**
 * Parameters need no types of their own, since they are inferred from the English formatters. The
 * `count` in `mediaSkipped` is therefore a number and can be compared with 1.
 */
export const media: typeof English = {
  // Receives the same megabyte value as the English text: 16 gives "El límite es de 16 MB".
  mediaVideoTooBig: (mb) =>
    `Este video es demasiado grande para enviarlo, incluso reducido. El límite es de ${mb} MB: prueba con uno más corto.`,
  mediaVideoTooLong: (seconds) =>
    `Los videos pueden durar hasta ${seconds} segundos. Recorta este en tu app de galería y envíalo de nuevo.`,
  mediaStatusVideoTooLong: (seconds) =>
    `Los videos de estado pueden durar hasta ${seconds} segundos. Recorta este en tu app de galería y publícalo de nuevo.`,
  mediaFileTooBig: (mb) => `Este archivo es demasiado grande para enviarlo. El límite es de ${mb} MB.`,
  // Noun and verb both change with the number, so there are two whole sentences: 1 gives "1
  // elemento quedó fuera", 3 gives "3 elementos quedaron fuera".
  mediaSkipped: (count) =>
    count === 1
      ? '1 elemento quedó fuera; los demás están listos para enviar.'
      : `${count} elementos quedaron fuera; los demás están listos para enviar.`,
  mediaTab: 'Multimedia',
  docsTab: 'Documentos',
  linksTab: 'Enlaces',
  nothingShared: 'Aquí todavía no se ha compartido nada.',
  hdQuality: 'Calidad HD',
  crop: 'Recortar',
  rotate: 'Girar',
  draw: 'Dibujar',
  addText: 'Añadir texto',
  undo: 'Deshacer',
  addCaption: 'Añade un comentario…',
  recordVideoMessage: 'Grabar un videomensaje',
  holdToRecordVideo:
    'Mantén pulsado para grabar un video redondo y suelta para enviar. Desliza hacia arriba para fijar la grabación, a la izquierda para cancelar. Un toque vuelve a los mensajes de voz.',
  switchToVoiceMessage: 'Cambiar a mensajes de voz',
  sendVideoMessage: 'Enviar videomensaje',
  stopAndReview: 'Detener y ver antes de enviar',
  discardVideoMessage: 'Eliminar videomensaje',
  lowStorage: 'No hay espacio libre suficiente en este teléfono. Libera espacio e inténtalo de nuevo.',
  recordingInterrupted: 'La grabación se detuvo. Todavía puedes enviarla o eliminarla.',
  cameraUnavailable: 'La cámara no pudo iniciarse. Cierra otras apps que la usen e inténtalo de nuevo.',
};
