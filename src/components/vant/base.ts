import { watchEffect } from 'vue'
import { Locale } from 'vant/es/locale'
import chinese from 'vant/es/locale/lang/zh-CN'
import english from 'vant/es/locale/lang/en-US'
import 'vant/es/style/css-variables.css'
import { readsChinese } from '@/api'
import './theme.css'

// Needed by every control of the library: each file here imports this, then the styles of its own control. The library's
// complete style sheet isn't used: it resets the whole page, and loads icons as a font from another host.

watchEffect(() => {
  if (readsChinese()) Locale.use('zh-CN', chinese)
  else Locale.use('en-US', english)
})
