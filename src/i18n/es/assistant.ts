/*
 * Gives the Spanish wording for voice transcription, message translation, the AI assistant with
 * its suggested replies, and mini apps. The English object is imported as a type alone, so loading
 * these texts does not load the English ones through this import.
 */
import type { assistant as English } from '../en/assistant';

/**
 * The annotation makes a missing or an extra key a compile error. It does not compare meaning, so
 * a changed English sentence, for example about what is sent to the AI, has to be carried over by
 * hand.
 */
export const assistant: typeof English = {
  transcriptEmpty: '(no se oyeron palabras)',
  transcribeUnsupported:
    'Pasar la voz a texto requiere Android 13 o posterior con reconocimiento de voz en el teléfono (servicios de voz de Google).',
  transcribeLanguage:
    'Este idioma todavía no está en tu teléfono. Se está descargando: inténtalo de nuevo en unos minutos (mejor con Wi-Fi).',
  transcribeFailed: 'No se pudo pasar a texto este mensaje de voz.',
  alreadyInLanguage: 'Este mensaje ya está en tu idioma.',
  translateUnsupported: 'Para traducir necesitas la última versión de Ruzuvavi en Android.',
  translateDownloadFailed:
    'No se pudo descargar el diccionario de este idioma. Revisa tu conexión a internet (con "Ahorro máximo de datos" activado, espera a tener Wi-Fi) e inténtalo de nuevo.',
  translateLanguage: 'Este idioma todavía no se puede traducir.',
  translateFailed: 'No se pudo traducir este mensaje.',
  aiSub: 'Tu asistente · responde en tu idioma',
  aiNotice:
    'Ruzu AI solo ve lo que escribes aquí, no tus chats. Los mensajes a Ruzu AI no están cifrados de extremo a extremo: se envían a Anthropic (Claude) para obtener una respuesta. Comprueba las respuestas importantes.',
  aiAsk: 'Pregunta a Ruzu AI…',
  aiClear: '¿Vaciar esta conversación?',
  aiIdea1: 'Escribe un mensaje amable para recordarle a un cliente que me pague',
  aiIdea2: 'Traduce al francés: "¿Dónde está la farmacia más cercana?"',
  aiIdea3: 'Dame una receta sencilla de ndolé',
  aiIdea4: 'Escribe un mensaje de cumpleaños para mi madre',
  miniAppPhoneOnly: 'Las miniapps solo se abren en tu teléfono.',
  miniAppUnavailable: 'Esta miniapp no está disponible.',
  aiSuggestReply: 'Sugerir respuesta',
  aiSuggestReplyHint: 'Ruzu AI escribe hasta 3 borradores cortos. No se envía nada hasta que tú lo envíes.',
  aiSuggesting: 'Escribiendo sugerencias…',
  aiSuggestions: 'Respuestas sugeridas: toca una para ponerla en el cuadro de mensaje y editarla.',
  // `text` gets its type from the English formatter. The draft is inserted in full and unchanged,
  // so a long draft makes an equally long label.
  aiUseDraft: (text) => `Poner en el cuadro de mensaje: ${text}`,
  aiSuggestNote: 'Borradores de la IA: revísalos antes de enviar.',
  aiSuggestAgree: 'Sugerir respuestas',
};
