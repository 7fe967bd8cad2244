import {
  boxLines,
  confirmWave,
  findWave,
  findOpenBox,
  receiveBox,
  receivePiece,
  waveBills,
  waveView,
} from '../../bills/wave'
import { paged, refuse, service } from '../../service'

export default service(['ShopTools'], {
  BoxListByWaveNo: (request) => waveView(findWave(request, request.input.waveNo)),
  MoveOutListByWaveNo: (request) => ({
    list: paged(waveBills(request.world, findWave(request, request.input.waveNo)), request.input),
  }),
  BoxDtlListByWaveNo(request) {
    const { input, world } = request
    const box =
      findWave(request, input.id).boxes.find(({ boxCode }) => boxCode === input.boxCode) ?? refuse('箱号不存在')
    return { list: paged(boxLines(world, box), input) }
  },
  CheckReceiptInspection: (request) => receivePiece(request.world, findOpenBox(request), request.input),
  QuickDelivery: (request) => receiveBox(findOpenBox(request)),
  ConfirmDelivery: (request) => confirmWave(request, findWave(request, request.input.id)),
})
