import { computed, ref, watch, type Ref } from 'vue'
import { useRequest } from '@/core/requests'
import { toast } from '../runtime/feedback'
import { checkSignedIn } from '../runtime/navigation'
import { joinVote, type Vote, type VoteOption } from './api'
import { mayVote } from './rights'

/** The vote as it stands once these options have been chosen. */
const withBallot = (vote: Vote, chosen: number[]): Vote => ({
  ...vote,
  joined: true,
  optionList: vote.optionList.map((option) => {
    const selected = chosen.includes(option.id)
    return { ...option, selected, countSelect: option.countSelect + Number(selected) }
  }),
})

/** What the user chooses in a vote and then sends. `show` gets the vote with the user's own choice in it. */
export function useBallot(vote: Ref<Vote | undefined>, show: (vote: Vote) => void) {
  const { isBusy, run } = useRequest()
  const picked = ref<number[]>([])
  watch(
    () => vote.value?.id,
    () => (picked.value = []),
  )
  const canVote = computed(() => vote.value !== undefined && mayVote(vote.value))

  function pick({ id }: VoteOption) {
    if (!checkSignedIn() || !vote.value || !canVote.value || isBusy.value) return
    const { maxSelect } = vote.value
    if (picked.value.includes(id)) picked.value = picked.value.filter((one) => one !== id)
    else if (maxSelect <= 1) picked.value = [id]
    else if (picked.value.length >= maxSelect) toast(`最多可选${maxSelect}项`)
    else picked.value.push(id)
  }

  /** Gives whether the service has accepted the choice. */
  async function cast(): Promise<boolean | undefined> {
    const sent = vote.value
    if (!checkSignedIn() || !sent) return undefined
    const chosen = sent.optionList.map(({ id }) => id).filter((id) => picked.value.includes(id))
    if (chosen.length === 0) return void toast('请选择投票')
    const isAccepted = await run(() =>
      joinVote({ voteId: sent.id, selectOptionJson: JSON.stringify(chosen) }),
    )
    // It may have been loaded again meanwhile, with this choice already in it.
    if (isAccepted && vote.value?.id === sent.id && !vote.value.joined) show(withBallot(vote.value, chosen))
    return isAccepted
  }
  return { picked, canVote, isBusy, pick, cast }
}
