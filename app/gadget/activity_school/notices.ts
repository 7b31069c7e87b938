/** The campaign's texts, as they were published. */
export const RULES = `
<h3>比赛流程：</h3>
<p>五十所高校分为五个赛区，每个赛区十所。赛区人气第4至10名的高校可派出两支队伍参加联赛，第1至3名可派出三支队伍；第一名高校的校内冠军队免赛前两轮预选。</p>
<h3>助力活动：</h3>
<p>助力时间为1月13日00:00:00至1月22日23:59:59。每位用户只能选择一所高校，选择后不可更改。人气值来自用户在该高校群内的行为，高校人气值为所有助力者人气值之和，按赛区排名，每小时更新一次。</p>
<h3>获得人气值方式：</h3>
<p>选择高校助力：100人气值。每日任务：发布动态每条5人气值，上限25；在语音频道发言或停留每五分钟5人气值，上限25；在文字频道发送任意消息每条2人气值，上限20。</p>
<h3>活动奖励：</h3>
<p>总人气值最高的高校获得专属短群号。活动结束后，从人气值超过300的用户中抽取50人，每人获得价值888点券的限定皮肤一款。</p>`

/** Who won, by number and name. A release brings the rows: they are users. */
const WINNERS: [id: string, name: string][] = []
const rows = WINNERS.map(([id, name]) => `<tr><td>${id}</td><td>${name}</td></tr>`).join('')
const table =
  rows && `<table><thead><tr><th>用户ID</th><th>昵称</th></tr></thead><tbody>${rows}</tbody></table>`

export const DRAW = `
<p>恭喜人气值超过300并抽中限定皮肤的用户！</p>
<p>请在活动结束后48小时内（1月26日23:59:59前）通过官方运营私信领取，逾期视为放弃。</p>
${table}`
