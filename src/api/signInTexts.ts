/** English for the pages that show before any pack can be asked for. Their Chinese stands in the pages. */
export const signInTexts: Record<string, string> = {
  'login.retailLogin011': 'Please enter a valid account',
  'login.retailLogin012': 'Could not load your user record',
  'login.retailLogin016': 'Please enter your phone number or account',
  'login.retailLogin018': 'Download complete, installing',
  'login.retailLogin021': 'Please enter the code',
  'login.retailLogin022': 'Sign in by code',
  'login.retailLogin023': 'Sign in by account',
  'login.retailLogin024': 'Please enter your phone number',
  'login.retailLogin026': 'Please enter a valid phone number',
  'login.retailLogin027': 'The code is on its way',
  'login.retailLogin0030': 'The code is on its way',
  'login.retailLogin0044': 'Please enter the group code',
  'login.retailPleasePassword': 'Please enter your password',
  'login.retaildownloadFailed': 'Download failed',
  'login.retailloading': 'Loading',
  'privacy.privacyPolicy': 'Privacy policy',
}
