import { shallowRef } from 'vue'

/** How dialogs, masks and broken pages put their usual words; the room that knows the user's language says so. */
export const wording = shallowRef((text: string) => text)
