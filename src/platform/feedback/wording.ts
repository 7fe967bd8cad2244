import { shallowRef } from 'vue'

/** How dialogs and masks put their usual words; the room that knows the user's language says so. */
export const wording = shallowRef((text: string) => text)
