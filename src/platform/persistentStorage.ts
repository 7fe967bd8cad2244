/**
 * Asks the browser not to delete what the app stores when space is short. Resolves to false when it may still do so.
 */
export const askBrowserToKeep = async () => (await globalThis.navigator?.storage?.persist?.().catch(() => true)) ?? true
