import { computed, onMounted, onScopeDispose, ref, watch, type Ref } from 'vue'
import { useTexts, type Text, type Translate } from '@/api'
import { usePage } from '@/platform'

const problems: Record<string, Text> = {
  NotAllowedError: ['mayNotUseCamera', '没有相机权限。请在系统或浏览器的设置中允许使用相机，然后重试。'],
  NotFoundError: ['noCamera', '这台设备没有可用的相机。'],
  NotReadableError: ['cameraInUse', '相机正被其他应用占用，请关闭该应用后重试。'],
}

function openStream(t: Translate) {
  // Browsers hide the camera from pages that were loaded over an unencrypted connection.
  if (!navigator.mediaDevices) throw new Error(t('cameraNeedsHttps', '相机只能在 https 地址下使用，请联系管理员。'))
  return navigator.mediaDevices.getUserMedia({
    audio: false,
    video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } },
  })
}

/** Reads codes with the camera while the page can be seen. After each code it rests until `reading` is set again. */
export function useCamera(video: Ref<HTMLVideoElement | undefined>, read: (code: string) => void) {
  const t = useTexts('ShopTools')
  const { shown } = usePage()
  const onScreen = ref(document.visibilityState !== 'hidden')
  const wanted = computed(() => shown.value && onScreen.value)
  const reading = ref(true)
  const problem = ref('')
  /** Whether the light is on; nothing where the camera has none. */
  const torch = ref<boolean>()
  let stream: MediaStream | undefined

  async function open() {
    close()
    problem.value = ''
    try {
      const own = await openStream(t)
      // The page may have been left while the user was asked for permission.
      if (!wanted.value || stream) return own.getTracks().forEach((track) => track.stop())
      stream = own
      const [track] = own.getVideoTracks()
      track.addEventListener('ended', () => stream === own && fail({ name: 'NotReadableError' }))
      torch.value = (track.getCapabilities?.() as { torch?: boolean })?.torch ? false : undefined
      video.value!.srcObject = own
      await video.value!.play()
      await watchFor(own)
    } catch (error) {
      if (wanted.value) fail(error as Error)
    }
  }

  async function watchFor(own: MediaStream) {
    const readCode = await import('./detector')
      .then(({ makeReader }) => makeReader())
      .catch(() => {
        throw new Error(t('readerMissing', '扫码组件加载失败，请检查网络后重试。'))
      })
    let before: string | undefined
    async function look() {
      const code = reading.value ? await readCode(video.value!) : undefined
      if (stream !== own) return
      // Some kinds of code have no check digit, so a code must be read twice in a row.
      if (code && code === before && reading.value) {
        reading.value = false
        read(code)
      }
      before = code
      setTimeout(() => look().catch(fail), 60)
    }
    await look()
  }

  function close() {
    const own = stream
    stream = undefined
    own?.getTracks().forEach((track) => track.stop())
    torch.value = undefined
  }

  function fail(error: { name: string; message?: string }) {
    close()
    problem.value = problems[error.name]
      ? t(...problems[error.name])
      : (error.message ?? t('cameraFailed', '相机无法打开，请重试。'))
  }

  async function switchTorch() {
    const on = !torch.value
    await stream?.getVideoTracks()[0].applyConstraints({ advanced: [{ torch: on } as MediaTrackConstraintSet] })
    torch.value = on
  }

  const seen = () => void (onScreen.value = document.visibilityState !== 'hidden')
  document.addEventListener('visibilitychange', seen)
  onMounted(() => wanted.value && open())
  watch(wanted, (now) => (now ? open() : close()))
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', seen)
    close()
  })
  return { reading, problem, torch, open, switchTorch }
}
