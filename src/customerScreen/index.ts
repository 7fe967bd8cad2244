/** The screen that shows the sale to the customer. Its page, in `page/`, is independent: no sign-in, no state, none of the app's code. */
export { customerScreen, customerScreenUrl } from './multiScreen'
export type { CustomerDisplayData, Media, ShownLine } from './record'
