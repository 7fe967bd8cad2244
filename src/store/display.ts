import { device } from '@/platform'

/** Language, screen, and the text packs, each under "<module>Language". */
export const display = () => ({
  /** The language of the interface, by the device's name for it. */
  appLanguage: '',
  /** The user's choice in the settings: a language, or "defaultSystem". */
  languageSelectKey: '',
  systemInfo: {} as Record<string, unknown>,
  isPad: device.isPad,
  padType: device.padType,
  // No page of this app reads these two.
  navColor: '#ffffff',
  navBgColor: '#0076ff',
})
