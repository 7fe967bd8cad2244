/** The screen on which the customer reads along. Its page, in `page/`, stands alone: no sign-in, no state, nothing of the app's code. */
export { customerScreen, displayPage } from './multiScreen'
export type { CustomerDisplayData, Media, ShownLine } from './record'
