import { device } from '@/platform'

/** Language, screen and the packs of texts, each under "<module>Language". */
export const display = () => ({
  /** The interface language as the device names it; the packs are loaded for it. */
  appLanguage: '',
  /** What the user chose in the settings: a language, or "defaultSystem". */
  languageSelectKey: '',
  systemInfo: {} as Record<string, unknown>,
  isPad: device.isPad,
  padType: device.padType,
  navColor: '#ffffff',
  navBgColor: '#0076ff',
})
