import { Plain, service } from '../../service'

const version = '1.0.0'

/** The version service answers without an envelope. */
export default service(
  'everybody',
  {
    getLatestVersion: ({ origin }) =>
      new Plain({ version, url: `${origin}/download/app.apk`, description: '首个版本' }),
    iosVersion: () => new Plain({ version, trackViewUrl: 'https://apps.apple.com/', releaseNotes: '首个版本' }),
  },
  { openMethods: ['getLatestVersion', 'iosVersion'] },
)
