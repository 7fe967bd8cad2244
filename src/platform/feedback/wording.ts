import { shallowRef } from 'vue'

/** Translates the usual texts of dialogs, masks and error pages. `src/api` sets it, since it knows the user's language. */
export const wording = shallowRef((text: string) => text)
